namespace Drawing;

/// <summary>A picture on the graphics card that cameras draw into, with the depth of what they see. It begins empty.</summary>
internal sealed unsafe class PictureBuffer : IDisposable
{
    private readonly uint buffer = Gl.Make(Gl.GenFramebuffers);

    /// <param name="hasColor">Else there is its depth alone.</param>
    public PictureBuffer(int width, int height, bool hasColor = true)
    {
        (Width, Height) = (width, height);
        Gl.BindFramebuffer(Gl.Framebuffer, buffer);
        Depth = Gl.MakeTexture(Gl.Nearest, Gl.Nearest);
        Gl.TexParameteri(Gl.Texture2D, Gl.WrapS, Gl.ClampToEdge);
        Gl.TexParameteri(Gl.Texture2D, Gl.WrapT, Gl.ClampToEdge);
        Gl.TexImage2D(Gl.Texture2D, 0, Gl.DepthComponent, width, height, 0, Gl.DepthComponent, Gl.UnsignedInt, null);
        Gl.FramebufferTexture2D(Gl.Framebuffer, Gl.DepthAttachment, Gl.Texture2D, Depth, 0);
        if (hasColor)
        {
            Texture = Gl.MakeTexture(Gl.Nearest, Gl.Nearest);
            Gl.TexImage2D(Gl.Texture2D, 0, Gl.Rgba8, width, height, 0, Gl.Rgba, Gl.UnsignedByte, null);
            Gl.FramebufferTexture2D(Gl.Framebuffer, Gl.ColorAttachment0, Gl.Texture2D, Texture, 0);
        }
        else
        {
            Gl.DrawBuffer(Gl.None);
        }
        Begin();
        Gl.ClearTo(default);
    }

    public int Width { get; }

    public int Height { get; }

    public uint Texture { get; }

    public uint Depth { get; }

    public void Begin() => Gl.DrawInto(buffer, 0, 0, Width, Height);

    public void Dispose()
    {
        Gl.Delete(Gl.DeleteFramebuffers, buffer);
        Gl.Delete(Gl.DeleteTextures, Texture);
        Gl.Delete(Gl.DeleteTextures, Depth);
    }
}
