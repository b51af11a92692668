<?xml version="1.0" encoding="utf-8"?>
<Shader VertexShader="FullScreen.vert" PixelShader="RenderScreenSizedTexture.frag">
    <Requirements>
        <GLSLVersion major="1" minor="20"/>
        <RenderTarget supported="1"/>
    </Requirements>
</Shader>
