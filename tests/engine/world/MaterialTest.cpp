/*
 * Checks how pictures and images share a material until one of them writes to its own, how
 * material fields are read from JSON, and what ForDrawing makes of them. Values go in by string
 * name, from a file or through SetFloat, SetColor, SetTexture and SetSwitch, and come out as the
 * effect, tint and picture of a Drawing. ForDrawing takes the shared material and, if there is
 * one, a second material whose values win over the shared ones.
 */
#include "TestGame.h"
#include "engine/content/Template.h"
#include "engine/ui/Image.h"
#include "engine/world/Material.h"
#include "engine/world/Picture.h"

using namespace engine;

class MaterialTest : public TestGame {
 protected:
  // Googletest builds a new fixture for each test, so this file is written anew before each body
  // runs. A test may therefore overwrite it, as the one about the data check does.
  MaterialTest() {
    WriteAsset("materials/hit.json",
               R"({ "kind": "Material", "_Glow": 50, "_AlbedoColor": [1, 0, 0, 1], "SHINE_ON": true })");
  }
};

TEST_F(MaterialTest, TemplatesNameOneThatIsSharedUntilSomebodyWritesToHisOwn) {
  WriteAsset("image.json", R"({ "Rect": {}, "Image": { "material": "materials/hit" } })");
  WriteAsset("picture.json", R"({ "Picture": { "materials": ["materials/hit"] } })");
  auto* image = Assets::Load<Template>("image")->Make<Image>();
  auto* other = Assets::Load<Template>("image")->Make<Image>();
  auto* picture = Assets::Load<Template>("picture")->Make<Picture>();
  const auto shared = Assets::Load<Material>("materials/hit");
  ASSERT_EQ(image->material, shared);
  ASSERT_EQ(picture->SharedMaterials(), Materials{shared});
  // A template that uses another one and gives its own list replaces the inherited list. If the
  // entries were added instead, the size here would be 2.
  WriteAsset("materials/other.json", R"({ "kind": "Material" })");
  WriteAsset("like.json", R"({ "use": "picture", "Picture": { "materials": ["materials/other"] } })");
  EXPECT_EQ(Assets::Load<Template>("like")->Make<Picture>()->SharedMaterials().size(), 1) << "instead of the first";
  // A null in the file differs from a missing field: a missing one would keep the material
  // inherited from the image template.
  WriteAsset("plain.json", R"({ "use": "image", "Image": { "material": null } })");
  EXPECT_EQ(Assets::Load<Template>("plain")->Make<Image>()->material, nullptr) << "taken away again";
  // The file says 50 and the drawing gets 0.5, so the effect holds a hundredth of the field's
  // value.
  EXPECT_EQ(shared->ForDrawing(nullptr).effect.glow, 0.5f);
  EXPECT_EQ(shared->GetColor("_AlbedoColor"), (Color{1, 0, 0, 1}));

  // The first call gives this image a material of its own, so the 10 never reaches the other
  // image. Later calls must return that same object, or earlier writes would be lost.
  image->OwnMaterial().SetFloat("_Glow", 10);
  EXPECT_EQ(&image->OwnMaterial(), image->material.get());
  EXPECT_EQ(image->material->GetFloat("_Glow"), 10);
  EXPECT_EQ(other->material, shared);

  // This list still points to the shared material. Once it is put back, the next OwnMaterial has
  // to make another copy; if the picture remembered that it already owned one, the 2 would land in
  // the shared material.
  const Materials before = picture->SharedMaterials();
  picture->OwnMaterial().SetFloat("_Glow", 1);
  picture->SetMaterials(before);
  picture->OwnMaterial().SetFloat("_Glow", 2);
  EXPECT_EQ(shared->GetFloat("_Glow"), 50) << "the list that was put back is somebody else's";
  EXPECT_EQ(picture->SharedMaterials()[0]->GetFloat("_Glow"), 2) << "and what is written is seen";
}

TEST_F(MaterialTest, AFileMaySayWhateverCodeMay) {
  const char* const names[] = {"_HitEffect",     "_HitEffectBlend", "_Saturation",   "_GreyscaleBlend",
                               "_Glow",          "_FillPhase",      "_HoloProgress", "_ShineRotate",
                               "_ShineLocation", "_ShineWidth",     "_ShineGLow"};
  std::string fields;
  // Each name gets a different number, from 2 for the first to 12 for the last, so two names that
  // were mixed up would fail. The 11 stands in both loops and must follow the length of the list.
  for (int i = 0; i < 11; i++) fields += ", \"" + std::string(names[i]) + "\": " + std::to_string(i + 2);
  WriteAsset("materials/full.json", R"({ "kind": "Material", "_DetailColor": [0, 1, 0, 1])" + fields + " }");
  const auto material = Assets::Load<Material>("materials/full");
  for (int i = 0; i < 11; i++) EXPECT_EQ(material->GetFloat(names[i]), i + 2) << names[i];
  EXPECT_EQ(material->GetColor("_DetailColor"), (Color{0, 1, 0, 1}));
}

TEST_F(MaterialTest, TheDataCheckTellsNamesThatNoMaterialHas) {
  // Exactly one fault is expected, so the known _Glow beside the unknown name must not be
  // reported.
  WriteAsset("materials/hit.json", R"({ "kind": "Material", "_Glow": 50, "_Sparkle": 1 })");
  const std::vector<std::string> faults = Assets::Check();
  ASSERT_EQ(faults.size(), 1u);
  EXPECT_NE(faults[0].find("_Sparkle"), std::string::npos) << faults[0];
}

TEST_F(MaterialTest, WhoIsHitAllTheTimeKeepsHisColours) {
  Material shared, own;
  own.SetFloat("_HitEffect", 1);
  // The shared material has nothing set, so the flash comes from the second material alone. A full
  // 1 in _HitEffect may give only a weak flash.
  const float flash = shared.ForDrawing(&own).effect.flash;
  EXPECT_GT(flash, 0.1f);
  EXPECT_LT(flash, 0.3f);
}

TEST_F(MaterialTest, WhatOneAloneHasComesBeforeWhatAllHave) {
  Material shared, own;
  // Both materials get the same fields with different values, so a field taken from the wrong one
  // shows below.
  for (Material* each : {&shared, &own}) {
    const bool isOwn = each == &own;
    each->SetFloat("_Glow", isOwn ? 20 : 50);
    each->SetFloat("_GreyscaleBlend", isOwn ? 0.5f : 1);
    each->SetColor("_AlbedoColor", isOwn ? Color{1, 0, 0, 1} : Color{0, 1, 0, 1});
    each->SetTexture("_AlbedoMap", isOwn ? "emoji/rock" : "emoji/coin");
    each->SetSwitch("SHINE_ON", isOwn);
  }
  // What the own material gives by itself is the measure, so the test needs no knowledge of how
  // values are converted.
  const Material::Drawing both = shared.ForDrawing(&own), alone = own.ForDrawing(nullptr);
  EXPECT_EQ(both.effect.glow, alone.effect.glow);
  EXPECT_EQ(both.effect.grey, alone.effect.grey);
  EXPECT_EQ(both.effect.shineStrength, alone.effect.shineStrength);
  EXPECT_EQ(both.tint, alone.tint);
  EXPECT_EQ(*both.picture, *alone.picture);
}

TEST_F(MaterialTest, WhoDiedLitDoesNotLightUpTheNextOne) {
  auto* picture = SceneObject::Make("creature")->Add<Picture>();
  MaterialPropertyBlock block;
  block.SetFloat("_HitEffectBlend", 1);
  picture->SetPropertyBlock(block);
  picture->Object().SetActive(false);
  picture->Object().Renew();
  // The block still holds the 1 from above. Reading 0 afterwards proves that the picture forgot
  // its value and that the block was overwritten.
  picture->GetPropertyBlock(block);
  EXPECT_EQ(block.GetFloat("_HitEffectBlend"), 0);
}

TEST_F(MaterialTest, ATextureOfItsOwnAndGlobalValuesAreKept) {
  Material material;
  EXPECT_FALSE(material.ForDrawing(nullptr).picture);
  // A texture under another name is accepted but does not become the picture; _AlbedoMap does.
  material.SetTexture("_Unknown", "emoji/coin");
  EXPECT_FALSE(material.ForDrawing(nullptr).picture);
  material.SetTexture("_AlbedoMap", "emoji/rock");
  ASSERT_TRUE(material.ForDrawing(nullptr).picture);
  EXPECT_EQ(*material.ForDrawing(nullptr).picture, "emoji/rock");
  EXPECT_EQ(Material::GetGlobalFloat("_Wind"), 0);
  // The second value shows that a global one can be replaced, not just set once.
  for (const float value : {3.0f, 4.0f}) {
    Material::SetGlobalFloat("_Wind", value);
    EXPECT_EQ(Material::GetGlobalFloat("_Wind"), value);
  }
}
