using Engine;

namespace Drawing;

/// <summary>What the game uses of OpenGL, by OpenGL's own names, and the few steps that always go together.</summary>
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
    /// Begins to draw solid things into a part of a picture, or of the window for 0. Nothing counts of what whoever drew before has left.
    /// </summary>
    public static void DrawInto(uint framebuffer, int x, int y, int width, int height)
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
        // Else textures would be read as the windows' last one was.
        for (uint slot = 0; slot < GlProgram.Slots; slot++) BindSampler(slot, 0);
        // The world is left-handed: its triangles run clockwise on the screen.
        FrontFace(Clockwise);
        CullFace(Back);
        Enable(FaceCulling);
        // For whoever turns it on: colours come multiplied by their opacity.
        Disable(Blend);
        BlendFunc(One, OneMinusSourceAlpha);
        BlendEquation(Add);
    }

    /// <summary>Covers everything with a colour, and lets all that is drawn then lie before it.</summary>
    public static void ClearTo(Color color)
    {
        ClearColor(color.R * color.A, color.G * color.A, color.B * color.A, color.A);
        Clear(ColorBuffer | DepthBuffer);
    }

    public static uint Make(delegate* unmanaged<int, uint*, void> make)
    {
        uint name;
        make(1, &name);
        return name;
    }

    /// <summary>Deletes what has a name; what has none yet is no fault.</summary>
    public static void Delete(delegate* unmanaged<int, uint*, void> delete, uint name) => delete(1, &name);

    /// <summary>Gives a buffer its content. What the card still draws with keeps the last one.</summary>
    public static void Fill<T>(uint kind, uint buffer, ReadOnlySpan<T> data, uint use) where T : unmanaged
    {
        BindBuffer(kind, buffer);
        fixed (T* first = data) BufferData(kind, data.Length * sizeof(T), first, use);
    }

    /// <summary>Makes a texture, to be filled at once.</summary>
    /// <param name="smaller">How it is read where it is drawn smaller than it is.</param>
    public static uint MakeTexture(int smaller, int larger)
    {
        var texture = Make(GenTextures);
        BindTexture(Texture2D, texture);
        TexParameteri(Texture2D, MinFilter, smaller);
        TexParameteri(Texture2D, MagFilter, larger);
        return texture;
    }

    /// <summary>Points an attribute of the mesh in use at its place in the buffer in use.</summary>
    public static void Attach(uint attribute, int parts, uint type, int size, int offset)
    {
        VertexAttribPointer(attribute, parts, type, type == UnsignedByte ? (byte)1 : (byte)0, size, offset);
        EnableVertexAttribArray(attribute);
    }
}
