#pragma once
#include "ModelFiles/ModelSaverQBFML5.h"
#include "Support/IsNear.h"

namespace PLOQ {
// The same small model in every format, written by hand: a brick with one coloured surface and a decoration, an
// assembly of two parts, and a hinge between the groups that hold them.
inline constexpr const char* Sample5 = R"(<?xml version="1.0" encoding="UTF-8"?>
<QBFML versionMajor="5" versionMinor="0" name="Gate">
  <Meta><Brand name="Crafton"/></Meta>
  <Bricks>
    <Brick refID="0" designID="1001">
      <Part refID="0" designID="1001" materials="21,0,26" decoration="501"><Bone refID="0" t="1,2,3"/></Part>
    </Brick>
    <Brick refID="1" designID="2001">
      <Part refID="1" designID="1301" materials="1"><Bone refID="1" t="4,0,0"/></Part>
      <Part refID="2" designID="1302" materials="26"><Bone refID="2" angle="90" a="0,1,0" t="4,0.96,0"/></Part>
    </Brick>
  </Bricks>
  <RigidSystems>
    <RigidSystem>
      <Rigid refID="0" boneRefs="0"/>
      <Rigid refID="1" t="4,0,0" boneRefs="1,2"/>
      <Joint type="hinge"><RigidRef rigidRef="0" t="1,0,0"/><RigidRef rigidRef="1" a="0,1,0" z="1,0,0"/></Joint>
    </RigidSystem>
  </RigidSystems>
</QBFML>)";

// Versions 2 to 4 differ in their number alone, as far as this model goes.
inline AString OlderSample(const char* version) {
    AString text = R"(<?xml version="1.0" encoding="UTF-8"?>
<QBFML versionMajor="VERSION" versionMinor="0" name="Gate">
  <Meta><Brand name="Crafton"/></Meta>
  <Scene>
    <Model>
      <Group refID="7">
        <Part refID="10" designID="1001" materialID="21" tx="1" ty="2" tz="3">
          <Decoration surfaceID="1" decorationID="501"/>
          <SubMaterial surfaceID="2" materialID="26"/>
        </Part>
      </Group>
      <Group refID="8" tx="4">
        <Part refID="11" designID="1301" materialID="1" assemblyID="2001" assemblyRefID="3"/>
        <Part refID="12" designID="1302" materialID="26" assemblyID="2001" assemblyRefID="3"
              angle="90" ax="0" ay="1" az="0" ty="0.96"/>
      </Group>
      <Joint type="hinge">
        <GroupRef groupRef="7" ax="0" ay="1" az="0" zx="0" zy="0" zz="1" tx="1" ty="0" tz="0"/>
        <GroupRef groupRef="8" ax="0" ay="1" az="0" zx="1" zy="0" zz="0"/>
      </Joint>
    </Model>
  </Scene>
</QBFML>)";
    text.ReplaceAll("VERSION", version);
    return text;
}

// Everything that a model holds, in the words of the present format: equal texts are equal models.
inline AString Describe(const StorageScene2& model) {
    AString text;
    EXPECT_TRUE(ModelSaverQBFML5().MakeText(model, text));
    return text;
}
}
