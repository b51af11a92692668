<?xml version="1.0" encoding="utf-8"?>
<Shader VertexShader="Brick.vert" PixelShader="ShinyPlastic.frag">
    <Requirements>
        <GLSLVersion major="1" minor="20"/>
    </Requirements>
</Shader>
