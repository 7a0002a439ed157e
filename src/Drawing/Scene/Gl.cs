using Engine;

namespace Drawing;

/// <summary>The OpenGL constants and functions that the game needs, and methods that combine several calls.</summary>
internal static unsafe partial class Gl
{
    public const uint Texture2D = 0x0DE1, Texture0 = 0x84C0, Rgba = 0x1908, Rgba8 = 0x8058, Bgra = 0x80E1;
    public const uint DepthComponent = 0x1902, DepthComponent16 = 0x81A5;
    public const uint MagFilter = 0x2800, MinFilter = 0x2801, WrapS = 0x2802, WrapT = 0x2803;
    public const uint CompareMode = 0x884C;
    public const int CompareRefToTexture = 0x884E;
    public const int Nearest = 0x2600, Linear = 0x2601, LinearMipmapLinear = 0x2703, ClampToEdge = 0x812F;
    public const uint UnsignedByte = 0x1401, UnsignedShort = 0x1403, UnsignedInt = 0x1405, Float = 0x1406;
    public const uint ArrayBuffer = 0x8892, ElementArrayBuffer = 0x8893, StreamDraw = 0x88E0, StaticDraw = 0x88E4;
    public const uint Framebuffer = 0x8D40, ColorAttachment0 = 0x8CE0, DepthAttachment = 0x8D00;
    public const uint FragmentShader = 0x8B30, VertexShader = 0x8B31, LinkStatus = 0x8B82;
    public const uint ColorBuffer = 0x4000, DepthBuffer = 0x0100, None = 0, Triangles = 4;
    public const uint SyncGpuCommandsComplete = 0x9117;
    public const uint Blend = 0x0BE2, FaceCulling = 0x0B44, Front = 0x0404, Back = 0x0405;

    private const uint DepthTest = 0x0B71, ScissorTest = 0x0C11, StencilTest = 0x0B90;
    private const uint LessOrEqual = 0x0203, Clockwise = 0x0900, One = 1, OneMinusSourceAlpha = 0x0303, Add = 0x8006;

    /// <summary>
    /// Prepares to draw solid objects into a framebuffer, or into the window if the framebuffer is 0. Settings that other code has changed
    /// are reset.
    /// </summary>
    public static void PrepareDrawing(uint framebuffer, int x, int y, int width, int height)
    {
        BindFramebuffer(Framebuffer, framebuffer);
        Viewport(x, y, width, height);
        Scissor(x, y, width, height);
        Enable(ScissorTest);
        Enable(DepthTest);
        DepthFunc(LessOrEqual);
        DepthMask(1);
        ColorMask(1, 1, 1, 1);
        Disable(StencilTest);
        ActiveTexture(Texture0);
        // Turn off the UI's texture filters, because the scene's textures have their own.
        for (uint slot = 0; slot < GlProgram.TextureSlots; slot++) BindSampler(slot, 0);
        // The front of a triangle is the side on which its vertices run clockwise, because the world's coordinates are left-handed.
        FrontFace(Clockwise);
        CullFace(Back);
        Enable(FaceCulling);
        // Set the blend function for code that enables blending later. It expects colours that are already multiplied by their opacity.
        Disable(Blend);
        BlendFunc(One, OneMinusSourceAlpha);
        BlendEquation(Add);
    }

    /// <summary>Fills the picture with a colour, and clears its depth buffer.</summary>
    public static void ClearTo(Color color)
    {
        ClearColor(color.R * color.A, color.G * color.A, color.B * color.A, color.A);
        Clear(ColorBuffer | DepthBuffer);
    }

    public static uint CreateObject(delegate* unmanaged<int, uint*, void> generate)
    {
        uint name;
        generate(1, &name);
        return name;
    }

    /// <summary>Deletes an OpenGL object. Does nothing for the name 0, which means that the object hasn't been created.</summary>
    public static void DeleteObject(delegate* unmanaged<int, uint*, void> delete, uint name) => delete(1, &name);

    /// <summary>Replaces a buffer's content. Draw calls that haven't finished yet still use the old content.</summary>
    public static void SetBufferData<T>(uint kind, uint buffer, ReadOnlySpan<T> data, uint use) where T : unmanaged
    {
        BindBuffer(kind, buffer);
        fixed (T* first = data) BufferData(kind, data.Length * sizeof(T), first, use);
    }

    /// <summary>Creates an empty texture.</summary>
    /// <param name="minFilter">The filter for drawing the texture at a reduced size.</param>
    public static uint CreateTexture(int minFilter, int magFilter)
    {
        var texture = CreateObject(GenTextures);
        BindTexture(Texture2D, texture);
        TexParameteri(Texture2D, MinFilter, minFilter);
        TexParameteri(Texture2D, MagFilter, magFilter);
        return texture;
    }

    /// <summary>Sets where the vertices in the current buffer contain an attribute, such as their colour.</summary>
    public static void SetVertexAttribute(uint attribute, int componentCount, uint type, int vertexSize, int offset)
    {
        VertexAttribPointer(attribute, componentCount, type, type == UnsignedByte ? (byte)1 : (byte)0, vertexSize, offset);
        EnableVertexAttribArray(attribute);
    }
}
