<?xml version="1.0" encoding="utf-8"?>
<Shader VertexShader="Normals.vert" PixelShader="Normals.frag">
    <Requirements>
        <GLSLVersion major="1" minor="20"/>
    </Requirements>
</Shader>
