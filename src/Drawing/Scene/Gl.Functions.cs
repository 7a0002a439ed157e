using static SDL.SDL3;
using unsafe Bind = delegate* unmanaged<uint, uint, void>;
using unsafe Change = delegate* unmanaged<uint, void>;
using unsafe Names = delegate* unmanaged<int, uint*, void>;
using unsafe Uniforms = delegate* unmanaged<int, int, void*, void>;

namespace Drawing;

/// <summary>The functions of OpenGL. All of them are loaded when the first one is used, which must be after a window has opened.</summary>
internal static unsafe partial class Gl
{
    public static readonly Change ActiveTexture = (Change)Find("glActiveTexture"u8);
    public static readonly Bind AttachShader = (Bind)Find("glAttachShader"u8);
    public static readonly Bind BindBuffer = (Bind)Find("glBindBuffer"u8);
    public static readonly Bind BindFramebuffer =
        GraphicsCard.IsMissing ? &Fences.BindFramebuffer : (Bind)Find("glBindFramebuffer"u8);
    public static readonly Bind BindSampler = (Bind)Find("glBindSampler"u8);
    public static readonly Bind BindTexture = (Bind)Find("glBindTexture"u8);
    public static readonly Change BindVertexArray = (Change)Find("glBindVertexArray"u8);
    public static readonly Change BlendEquation = (Change)Find("glBlendEquation"u8);
    public static readonly Bind BlendFunc = (Bind)Find("glBlendFunc"u8);
    public static readonly delegate* unmanaged<uint, nint, void*, uint, void> BufferData =
        (delegate* unmanaged<uint, nint, void*, uint, void>)Find("glBufferData"u8);
    public static readonly delegate* unmanaged<uint, nint, nint, void*, void> BufferSubData =
        (delegate* unmanaged<uint, nint, nint, void*, void>)Find("glBufferSubData"u8);
    public static readonly Change Clear = (Change)Find("glClear"u8);
    public static readonly delegate* unmanaged<float, float, float, float, void> ClearColor =
        (delegate* unmanaged<float, float, float, float, void>)Find("glClearColor"u8);
    public static readonly delegate* unmanaged<byte, byte, byte, byte, void> ColorMask =
        (delegate* unmanaged<byte, byte, byte, byte, void>)Find("glColorMask"u8);
    public static readonly Change CompileShader = (Change)Find("glCompileShader"u8);
    public static readonly delegate* unmanaged<uint> CreateProgram = (delegate* unmanaged<uint>)Find("glCreateProgram"u8);
    public static readonly delegate* unmanaged<uint, uint> CreateShader = (delegate* unmanaged<uint, uint>)Find("glCreateShader"u8);
    public static readonly Change CullFace = (Change)Find("glCullFace"u8);
    public static readonly Names DeleteBuffers = (Names)Find("glDeleteBuffers"u8);
    public static readonly Names DeleteFramebuffers = (Names)Find("glDeleteFramebuffers"u8);
    public static readonly Change DeleteShader = (Change)Find("glDeleteShader"u8);
    public static readonly delegate* unmanaged<nint, void> DeleteSync = (delegate* unmanaged<nint, void>)Find("glDeleteSync"u8);
    public static readonly Names DeleteTextures = (Names)Find("glDeleteTextures"u8);
    public static readonly Names DeleteVertexArrays = (Names)Find("glDeleteVertexArrays"u8);
    public static readonly Change DepthFunc = (Change)Find("glDepthFunc"u8);
    public static readonly delegate* unmanaged<byte, void> DepthMask = (delegate* unmanaged<byte, void>)Find("glDepthMask"u8);
    public static readonly Change Disable = (Change)Find("glDisable"u8);
    public static readonly Change DrawBuffer = (Change)Find("glDrawBuffer"u8);
    public static readonly delegate* unmanaged<uint, int, uint, nint, void> DrawElements =
        (delegate* unmanaged<uint, int, uint, nint, void>)Find("glDrawElements"u8);
    public static readonly delegate* unmanaged<uint, int, uint, nint, int, void> DrawElementsInstanced =
        (delegate* unmanaged<uint, int, uint, nint, int, void>)Find("glDrawElementsInstanced"u8);
    public static readonly Change Enable = (Change)Find("glEnable"u8);
    public static readonly Change EnableVertexAttribArray = (Change)Find("glEnableVertexAttribArray"u8);
    public static readonly delegate* unmanaged<uint, uint, nint> FenceSync = (delegate* unmanaged<uint, uint, nint>)Find("glFenceSync"u8);
    public static readonly delegate* unmanaged<uint, uint, uint, uint, int, void> FramebufferTexture2D =
        (delegate* unmanaged<uint, uint, uint, uint, int, void>)Find("glFramebufferTexture2D"u8);
    public static readonly Change FrontFace = (Change)Find("glFrontFace"u8);
    public static readonly Names GenBuffers = (Names)Find("glGenBuffers"u8);
    public static readonly Names GenFramebuffers = (Names)Find("glGenFramebuffers"u8);
    public static readonly Names GenTextures = (Names)Find("glGenTextures"u8);
    public static readonly Names GenVertexArrays = (Names)Find("glGenVertexArrays"u8);
    public static readonly delegate* unmanaged<uint, int, int*, byte*, void> GetProgramInfoLog =
        (delegate* unmanaged<uint, int, int*, byte*, void>)Find("glGetProgramInfoLog"u8);
    public static readonly delegate* unmanaged<uint, uint, int*, void> GetProgramiv =
        (delegate* unmanaged<uint, uint, int*, void>)Find("glGetProgramiv"u8);
    public static readonly delegate* unmanaged<uint, int, int*, byte*, void> GetShaderInfoLog =
        (delegate* unmanaged<uint, int, int*, byte*, void>)Find("glGetShaderInfoLog"u8);
    public static readonly delegate* unmanaged<uint, byte*, int> GetUniformLocation =
        (delegate* unmanaged<uint, byte*, int>)Find("glGetUniformLocation"u8);
    public static readonly Change LinkProgram = (Change)Find("glLinkProgram"u8);
    public static readonly Change ReadBuffer = (Change)Find("glReadBuffer"u8);
    public static readonly delegate* unmanaged<int, int, int, int, void> Scissor =
        (delegate* unmanaged<int, int, int, int, void>)Find("glScissor"u8);
    public static readonly delegate* unmanaged<uint, int, byte**, int*, void> ShaderSource =
        (delegate* unmanaged<uint, int, byte**, int*, void>)Find("glShaderSource"u8);
    public static readonly delegate* unmanaged<uint, int, uint, int, int, int, uint, uint, void*, void> TexImage2D =
        (delegate* unmanaged<uint, int, uint, int, int, int, uint, uint, void*, void>)Find("glTexImage2D"u8);
    public static readonly delegate* unmanaged<uint, uint, int, void> TexParameteri =
        (delegate* unmanaged<uint, uint, int, void>)Find("glTexParameteri"u8);
    public static readonly delegate* unmanaged<int, float, void> Uniform1f = (delegate* unmanaged<int, float, void>)Find("glUniform1f"u8);
    public static readonly delegate* unmanaged<int, int, void> Uniform1i = (delegate* unmanaged<int, int, void>)Find("glUniform1i"u8);
    public static readonly Uniforms Uniform2fv = (Uniforms)Find("glUniform2fv"u8);
    public static readonly Uniforms Uniform3fv = (Uniforms)Find("glUniform3fv"u8);
    public static readonly Uniforms Uniform4fv = (Uniforms)Find("glUniform4fv"u8);
    public static readonly delegate* unmanaged<int, int, byte, void*, void> UniformMatrix4fv =
        (delegate* unmanaged<int, int, byte, void*, void>)Find("glUniformMatrix4fv"u8);
    public static readonly Change UseProgram = (Change)Find("glUseProgram"u8);
    public static readonly Bind VertexAttribDivisor = (Bind)Find("glVertexAttribDivisor"u8);
    public static readonly delegate* unmanaged<uint, int, uint, byte, int, nint, void> VertexAttribPointer =
        (delegate* unmanaged<uint, int, uint, byte, int, nint, void>)Find("glVertexAttribPointer"u8);
    public static readonly delegate* unmanaged<int, int, int, int, void> Viewport =
        (delegate* unmanaged<int, int, int, int, void>)Find("glViewport"u8);

    // Without a static constructor, .NET could load the functions too early, when there is no window yet.
    static Gl()
    {
    }

    public static nint Find(ReadOnlySpan<byte> name)
    {
        fixed (byte* text = name) return SDL_GL_GetProcAddress(text);
    }
}
