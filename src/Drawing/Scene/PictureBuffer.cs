namespace Drawing;

/// <summary>A picture on the graphics card that cameras draw into, with the depth of what they see. It begins empty.</summary>
internal sealed unsafe class PictureBuffer : IDisposable
{
    private readonly uint buffer = Gl.Make(Gl.GenFramebuffers);

    /// <param name="hasColor">Else there is its depth alone.</param>
    /// <param name="isCompared">Shaders ask whether something lies before its depth, and not for the depth itself.</param>
    public PictureBuffer(int width, int height, bool hasColor = true, bool isCompared = false)
    {
        (Width, Height, IsCompared) = (width, height, isCompared);
        Gl.BindFramebuffer(Gl.Framebuffer, buffer);
        var (filter, format) = isCompared ? (Gl.Linear, Gl.DepthComponent16) : (Gl.Nearest, Gl.DepthComponent);
        Depth = MakeTexture(filter);
        if (isCompared) Gl.TexParameteri(Gl.Texture2D, Gl.CompareMode, Gl.CompareRefToTexture);
        Gl.TexImage2D(Gl.Texture2D, 0, format, width, height, 0, Gl.DepthComponent, Gl.UnsignedInt, null);
        Gl.FramebufferTexture2D(Gl.Framebuffer, Gl.DepthAttachment, Gl.Texture2D, Depth, 0);
        if (hasColor)
        {
            Texture = MakeTexture(Gl.Linear);
            // The order of a window's own colours: what has another is laid on it far more slowly where the processor draws.
            Gl.TexImage2D(Gl.Texture2D, 0, Gl.Rgba, width, height, 0, Gl.Bgra, Gl.UnsignedByte, null);
            Gl.FramebufferTexture2D(Gl.Framebuffer, Gl.ColorAttachment0, Gl.Texture2D, Texture, 0);
        }
        else
        {
            // Else it is incomplete for drivers that go by the rules.
            Gl.DrawBuffer(Gl.None);
            Gl.ReadBuffer(Gl.None);
        }
        Begin();
        Gl.ClearTo(default);
    }

    public int Width { get; }

    public int Height { get; }

    public bool IsCompared { get; }

    public uint Texture { get; }

    public uint Depth { get; }

    public void Begin() => Gl.DrawInto(buffer, 0, 0, Width, Height);

    public void Dispose()
    {
        Gl.Delete(Gl.DeleteFramebuffers, buffer);
        Gl.Delete(Gl.DeleteTextures, Texture);
        Gl.Delete(Gl.DeleteTextures, Depth);
    }

    private static uint MakeTexture(int filter)
    {
        var texture = Gl.MakeTexture(filter, filter);
        Gl.TexParameteri(Gl.Texture2D, Gl.WrapS, Gl.ClampToEdge);
        Gl.TexParameteri(Gl.Texture2D, Gl.WrapT, Gl.ClampToEdge);
        return texture;
    }
}
