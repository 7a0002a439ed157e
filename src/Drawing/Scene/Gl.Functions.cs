/*
 * Holds the addresses of OpenGL functions in static fields, which the rest of the drawing code
 * calls like methods. Each field asks SDL for its address through FindFunction, once, while the
 * type is initialized. The aliases above the class name the signatures that several functions
 * share, and they say nothing about meaning: Change covers any call with a single 32-bit number,
 * whether it's a name, an option or a set of flags. A signature must match the native function
 * exactly, because nothing checks it at run time.
 */
using static SDL.SDL3;
using unsafe Bind = delegate* unmanaged<uint, uint, void>;
using unsafe Change = delegate* unmanaged<uint, void>;
using unsafe Names = delegate* unmanaged<int, uint*, void>;
using unsafe Uniforms = delegate* unmanaged<int, int, void*, void>;

namespace Drawing;

/// <summary>The functions of OpenGL. All of them are loaded when the first one is used, which must be after a window has opened.</summary>
internal static unsafe partial class Gl
{
    public static readonly Change ActiveTexture = (Change)FindFunction("glActiveTexture"u8);
    public static readonly Bind AttachShader = (Bind)FindFunction("glAttachShader"u8);
    public static readonly Bind BindBuffer = (Bind)FindFunction("glBindBuffer"u8);
    /// <summary>
    /// The choice is made once, during initialization, so a later change of IsMissing has no
    /// effect. Both branches need the same unmanaged signature, so that callers don't notice which
    /// one they get.
    /// </summary>
    public static readonly Bind BindFramebuffer =
        GraphicsCard.IsMissing ? &Fences.BindFramebuffer : (Bind)FindFunction("glBindFramebuffer"u8);
    public static readonly Bind BindSampler = (Bind)FindFunction("glBindSampler"u8);
    public static readonly Bind BindTexture = (Bind)FindFunction("glBindTexture"u8);
    public static readonly Change BindVertexArray = (Change)FindFunction("glBindVertexArray"u8);
    public static readonly Change BlendEquation = (Change)FindFunction("glBlendEquation"u8);
    public static readonly Bind BlendFunc = (Bind)FindFunction("glBlendFunc"u8);
    /// <summary>
    /// The size is in bytes, so SetBufferData multiplies the length by the size of an element. A
    /// null pointer reserves memory without filling it.
    /// </summary>
    public static readonly delegate* unmanaged<uint, nint, void*, uint, void> BufferData =
        (delegate* unmanaged<uint, nint, void*, uint, void>)FindFunction("glBufferData"u8);
    /// <summary>
    /// Takes an offset and a size in bytes, and writes into existing memory. The range must fit
    /// into what BufferData has reserved.
    /// </summary>
    public static readonly delegate* unmanaged<uint, nint, nint, void*, void> BufferSubData =
        (delegate* unmanaged<uint, nint, nint, void*, void>)FindFunction("glBufferSubData"u8);
    /// <summary>
    /// Takes flags that can be combined, as ClearTo does. The scissor area and the colour and depth
    /// masks limit what is cleared.
    /// </summary>
    public static readonly Change Clear = (Change)FindFunction("glClear"u8);
    public static readonly delegate* unmanaged<float, float, float, float, void> ClearColor =
        (delegate* unmanaged<float, float, float, float, void>)FindFunction("glClearColor"u8);
    /// <summary>
    /// OpenGL's booleans are single bytes, so callers pass 1 or 0 instead of a bool.
    /// </summary>
    public static readonly delegate* unmanaged<byte, byte, byte, byte, void> ColorMask =
        (delegate* unmanaged<byte, byte, byte, byte, void>)FindFunction("glColorMask"u8);
    public static readonly Change CompileShader = (Change)FindFunction("glCompileShader"u8);
    public static readonly delegate* unmanaged<uint> CreateProgram = (delegate* unmanaged<uint>)FindFunction("glCreateProgram"u8);
    public static readonly delegate* unmanaged<uint, uint> CreateShader = (delegate* unmanaged<uint, uint>)FindFunction("glCreateShader"u8);
    public static readonly Change CullFace = (Change)FindFunction("glCullFace"u8);
    /// <summary>
    /// Takes a count and a pointer to that many names. DeleteObject passes one name, and OpenGL
    /// ignores the name 0.
    /// </summary>
    public static readonly Names DeleteBuffers = (Names)FindFunction("glDeleteBuffers"u8);
    public static readonly Names DeleteFramebuffers = (Names)FindFunction("glDeleteFramebuffers"u8);
    public static readonly Change DeleteShader = (Change)FindFunction("glDeleteShader"u8);
    /// <summary>
    /// A fence is identified by a pointer instead of a 32-bit name, so DeleteObject can't delete
    /// it.
    /// </summary>
    public static readonly delegate* unmanaged<nint, void> DeleteSync = (delegate* unmanaged<nint, void>)FindFunction("glDeleteSync"u8);
    public static readonly Names DeleteTextures = (Names)FindFunction("glDeleteTextures"u8);
    public static readonly Names DeleteVertexArrays = (Names)FindFunction("glDeleteVertexArrays"u8);
    public static readonly Change DepthFunc = (Change)FindFunction("glDepthFunc"u8);
    public static readonly delegate* unmanaged<byte, void> DepthMask = (delegate* unmanaged<byte, void>)FindFunction("glDepthMask"u8);
    public static readonly Change Disable = (Change)FindFunction("glDisable"u8);
    public static readonly Change DrawBuffer = (Change)FindFunction("glDrawBuffer"u8);
    /// <summary>
    /// The count is in indices, not triangles: 10 quads need 60. The last argument is a byte offset
    /// into the bound index buffer.
    /// </summary>
    public static readonly delegate* unmanaged<uint, int, uint, nint, void> DrawElements =
        (delegate* unmanaged<uint, int, uint, nint, void>)FindFunction("glDrawElements"u8);
    /// <summary>
    /// Like DrawElements, with the number of instances as the last argument.
    /// </summary>
    public static readonly delegate* unmanaged<uint, int, uint, nint, int, void> DrawElementsInstanced =
        (delegate* unmanaged<uint, int, uint, nint, int, void>)FindFunction("glDrawElementsInstanced"u8);
    public static readonly Change Enable = (Change)FindFunction("glEnable"u8);
    public static readonly Change EnableVertexAttribArray = (Change)FindFunction("glEnableVertexAttribArray"u8);
    public static readonly delegate* unmanaged<uint, uint,
    nint> FenceSync = (delegate* unmanaged<uint, uint, nint>)FindFunction("glFenceSync"u8);
    /// <summary>
    /// Attaches a texture to the framebuffer that is bound at the time. The last argument is the
    /// mipmap level.
    /// </summary>
    public static readonly delegate* unmanaged<uint, uint, uint, uint, int, void> FramebufferTexture2D =
        (delegate* unmanaged<uint, uint, uint, uint, int, void>)FindFunction("glFramebufferTexture2D"u8);
    public static readonly Change FrontFace = (Change)FindFunction("glFrontFace"u8);
    /// <summary>
    /// Only reserves names. A buffer gets its memory later, from BufferData.
    /// </summary>
    public static readonly Names GenBuffers = (Names)FindFunction("glGenBuffers"u8);
    public static readonly Names GenFramebuffers = (Names)FindFunction("glGenFramebuffers"u8);
    public static readonly Names GenTextures = (Names)FindFunction("glGenTextures"u8);
    public static readonly Names GenVertexArrays = (Names)FindFunction("glGenVertexArrays"u8);
    /// <summary>
    /// Has the same signature as GetShaderInfoLog, so ReadLog can take either. The written length
    /// excludes the closing zero.
    /// </summary>
    public static readonly delegate* unmanaged<uint, int, int*, byte*, void> GetProgramInfoLog =
        (delegate* unmanaged<uint, int, int*, byte*, void>)FindFunction("glGetProgramInfoLog"u8);
    public static readonly delegate* unmanaged<uint, uint, int*, void> GetProgramiv =
        (delegate* unmanaged<uint, uint, int*, void>)FindFunction("glGetProgramiv"u8);
    public static readonly delegate* unmanaged<uint, int, int*, byte*, void> GetShaderInfoLog =
        (delegate* unmanaged<uint, int, int*, byte*, void>)FindFunction("glGetShaderInfoLog"u8);
    /// <summary>
    /// The name must end with a zero byte. The result is -1 for a uniform that the program doesn't
    /// use, and setting place -1 does nothing, which lets Daylight.PassTo send all its values to
    /// any shader.
    /// </summary>
    public static readonly delegate* unmanaged<uint, byte*, int> GetUniformLocation =
        (delegate* unmanaged<uint, byte*, int>)FindFunction("glGetUniformLocation"u8);
    public static readonly Change LinkProgram = (Change)FindFunction("glLinkProgram"u8);
    public static readonly Change ReadBuffer = (Change)FindFunction("glReadBuffer"u8);
    public static readonly delegate* unmanaged<int, int, int, int, void> Scissor =
        (delegate* unmanaged<int, int, int, int, void>)FindFunction("glScissor"u8);
    /// <summary>
    /// If the lengths are null, as in GlProgram, each source text must end with a zero byte.
    /// </summary>
    public static readonly delegate* unmanaged<uint, int, byte**, int*, void> ShaderSource =
        (delegate* unmanaged<uint, int, byte**, int*, void>)FindFunction("glShaderSource"u8);
    public static readonly delegate* unmanaged<uint, int, uint, int, int, int, uint, uint, void*, void> TexImage2D =
        (delegate* unmanaged<uint, int, uint, int, int, int, uint, uint, void*, void>)FindFunction("glTexImage2D"u8);
    public static readonly delegate* unmanaged<uint, uint, int, void> TexParameteri =
        (delegate* unmanaged<uint, uint, int, void>)FindFunction("glTexParameteri"u8);
    /// <summary>
    /// The uniform functions change the program in use, so GlProgram.Use must come before
    /// SetUniform.
    /// </summary>
    public static readonly delegate* unmanaged<int, float,
    void> Uniform1f = (delegate* unmanaged<int, float, void>)FindFunction("glUniform1f"u8);
    public static readonly delegate* unmanaged<int, int,
    void> Uniform1i = (delegate* unmanaged<int, int, void>)FindFunction("glUniform1i"u8);
    /// <summary>
    /// The second argument counts vectors, not floats: one Vector2 is 1.
    /// </summary>
    public static readonly Uniforms Uniform2fv = (Uniforms)FindFunction("glUniform2fv"u8);
    public static readonly Uniforms Uniform3fv = (Uniforms)FindFunction("glUniform3fv"u8);
    public static readonly Uniforms Uniform4fv = (Uniforms)FindFunction("glUniform4fv"u8);
    /// <summary>
    /// The third argument says whether the data is stored row by row. It's 1 for Matrix4x4, whose
    /// rows lie one after the other in memory.
    /// </summary>
    public static readonly delegate* unmanaged<int, int, byte, void*, void> UniformMatrix4fv =
        (delegate* unmanaged<int, int, byte, void*, void>)FindFunction("glUniformMatrix4fv"u8);
    public static readonly Change UseProgram = (Change)FindFunction("glUseProgram"u8);
    /// <summary>
    /// With a divisor of 1, an attribute advances once per instance, and with 0 once per vertex.
    /// </summary>
    public static readonly Bind VertexAttribDivisor = (Bind)FindFunction("glVertexAttribDivisor"u8);
    /// <summary>
    /// Remembers the array buffer that is bound at the time of the call. The fourth argument scales
    /// whole numbers to the range 0 to 1, so a byte of 255 becomes 1. The last one is a byte offset
    /// into the buffer.
    /// </summary>
    public static readonly delegate* unmanaged<uint, int, uint, byte, int, nint, void> VertexAttribPointer =
        (delegate* unmanaged<uint, int, uint, byte, int, nint, void>)FindFunction("glVertexAttribPointer"u8);
    public static readonly delegate* unmanaged<int, int, int, int, void> Viewport =
        (delegate* unmanaged<int, int, int, int, void>)FindFunction("glViewport"u8);

    // Without a static constructor, .NET could load the functions before a window is open.
    static Gl()
    {
    }

    /// <summary>
    /// The name must be followed by a zero byte, because only its address is passed on. The
    /// compiler adds one after each u8 literal, outside the span's length.
    /// </summary>
    public static nint FindFunction(ReadOnlySpan<byte> name)
    {
        fixed (byte* text = name) return SDL_GL_GetProcAddress(text);
    }
}
