<?xml version="1.0" encoding="utf-8"?>
<Shader VertexShader="Wireframe.vert" PixelShader="Wireframe.frag">
    <Requirements>
        <GLSLVersion major="1" minor="20"/>
        <NumberOfVertexShaderTextureUnits min="1"/>
    </Requirements>
</Shader>
