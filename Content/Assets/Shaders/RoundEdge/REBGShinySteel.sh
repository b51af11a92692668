<?xml version="1.0" encoding="utf-8"?>
<Shader VertexShader="Brick.vert" PixelShader="ShinySteel.frag">
    <Requirements>
        <GLSLVersion major="1" minor="20"/>
        <NumberOfVertexShaderTextureUnits min="2"/>
        <NumberOfCombinedShaderTextureUnits min="7"/>
        <NumberOfVaryingFloats min="24"/>
    </Requirements>
</Shader>
