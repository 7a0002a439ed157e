namespace Drawing;

/// <summary>A texture that cameras draw into, with a depth buffer. It is empty at first.</summary>
internal sealed unsafe class PictureBuffer : IDisposable
{
    private readonly uint buffer = Gl.CreateObject(Gl.GenFramebuffers);

    /// <param name="hasColor">Whether the buffer stores colours. Otherwise, it only stores depths.</param>
    /// <param name="comparesDepths">Whether shaders let the driver compare depths instead of reading them.</param>
    public PictureBuffer(int width, int height, bool hasColor = true, bool comparesDepths = false)
    {
        (Width, Height, ComparesDepths) = (width, height, comparesDepths);
        Gl.BindFramebuffer(Gl.Framebuffer, buffer);
        var (filter, format) = comparesDepths ? (Gl.Linear, Gl.DepthComponent16) : (Gl.Nearest, Gl.DepthComponent);
        Depth = CreateTexture(filter);
        if (comparesDepths) Gl.TexParameteri(Gl.Texture2D, Gl.CompareMode, Gl.CompareRefToTexture);
        Gl.TexImage2D(Gl.Texture2D, 0, format, width, height, 0, Gl.DepthComponent, Gl.UnsignedInt, null);
        Gl.FramebufferTexture2D(Gl.Framebuffer, Gl.DepthAttachment, Gl.Texture2D, Depth, 0);
        if (hasColor)
        {
            Texture = CreateTexture(Gl.Linear);
            // Use the same colour order as the window. Otherwise, copying the picture to the window is much slower without a graphics card.
            Gl.TexImage2D(Gl.Texture2D, 0, Gl.Rgba, width, height, 0, Gl.Bgra, Gl.UnsignedByte, null);
            Gl.FramebufferTexture2D(Gl.Framebuffer, Gl.ColorAttachment0, Gl.Texture2D, Texture, 0);
        }
        else
        {
            // Turn off colour output. Otherwise, some drivers reject a framebuffer without a colour texture.
            Gl.DrawBuffer(Gl.None);
            Gl.ReadBuffer(Gl.None);
        }
        Begin();
        Gl.ClearTo(default);
    }

    public int Width { get; }

    public int Height { get; }

    public bool ComparesDepths { get; }

    public uint Texture { get; }

    public uint Depth { get; }

    public void Begin() => Gl.PrepareDrawing(buffer, 0, 0, Width, Height);

    public void Dispose()
    {
        Gl.DeleteObject(Gl.DeleteFramebuffers, buffer);
        Gl.DeleteObject(Gl.DeleteTextures, Texture);
        Gl.DeleteObject(Gl.DeleteTextures, Depth);
    }

    private static uint CreateTexture(int filter)
    {
        var texture = Gl.CreateTexture(filter, filter);
        Gl.TexParameteri(Gl.Texture2D, Gl.WrapS, Gl.ClampToEdge);
        Gl.TexParameteri(Gl.Texture2D, Gl.WrapT, Gl.ClampToEdge);
        return texture;
    }
}
