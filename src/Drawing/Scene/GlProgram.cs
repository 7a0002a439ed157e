using System.Numerics;
using System.Text;

namespace Drawing;

/// <summary>A shader program on the graphics card.</summary>
internal sealed unsafe class GlProgram
{
    /// <summary>The number of textures that a shader can use at the same time.</summary>
    public const int TextureSlots = 4;

    private readonly uint id = Gl.CreateProgram();
    private readonly Dictionary<string, int> places = [];

    /// <param name="defines">Names that turn on optional parts of the shader, separated by spaces.</param>
    public GlProgram(string vertex, string fragment, string defines = "")
    {
        var head = new StringBuilder("#version 330\n#extension GL_ARB_texture_gather : enable\n");
        foreach (var word in defines.Split(' ', StringSplitOptions.RemoveEmptyEntries)) head.Append("#define ").Append(word).Append('\n');
        var complaints = CompileShader(Gl.VertexShader, head + vertex) + CompileShader(Gl.FragmentShader, head + fragment);
        Gl.LinkProgram(id);
        int isLinked;
        Gl.GetProgramiv(id, Gl.LinkStatus, &isLinked);
        if (isLinked != 0) return;
        throw new InvalidOperationException(
            $"The graphics driver refuses a shader. OpenGL 3.3 is needed.\n{complaints}{ReadLog(Gl.GetProgramInfoLog, id)}");
    }

    public void Use() => Gl.UseProgram(id);

    /// <summary>Sets a matrix. Shaders must calculate "point * matrix", because the game uses row vectors.</summary>
    public void SetUniform(string name, in Matrix4x4 value)
    {
        fixed (Matrix4x4* data = &value) Gl.UniformMatrix4fv(FindUniform(name), 1, 1, data);
    }

    public void SetUniform(string name, Vector3 value) => Gl.Uniform3fv(FindUniform(name), 1, &value);

    public void SetUniform(string name, Vector2 value) => Gl.Uniform2fv(FindUniform(name), 1, &value);

    public void SetUniform(string name, ReadOnlySpan<Vector4> values)
    {
        fixed (Vector4* data = values) Gl.Uniform4fv(FindUniform(name), values.Length, data);
    }

    public void SetUniform(string name, int value) => Gl.Uniform1i(FindUniform(name), value);

    public void SetUniform(string name, float value) => Gl.Uniform1f(FindUniform(name), value);

    /// <summary>Makes a texture available to the shader under a name.</summary>
    public void SetTexture(string name, int slot, uint texture)
    {
        Gl.ActiveTexture(Gl.Texture0 + (uint)slot);
        Gl.BindTexture(Gl.Texture2D, texture);
        Gl.ActiveTexture(Gl.Texture0);
        SetUniform(name, slot);
    }

    /// <summary>Compiles a shader, and returns the driver's messages about it.</summary>
    private string CompileShader(uint kind, string sourceCode)
    {
        var shader = Gl.CreateShader(kind);
        fixed (byte* data = Encoding.ASCII.GetBytes(sourceCode + '\0')) Gl.ShaderSource(shader, 1, &data, null);
        Gl.CompileShader(shader);
        Gl.AttachShader(id, shader);
        var log = ReadLog(Gl.GetShaderInfoLog, shader);
        // This only marks the shader for deletion. The driver keeps it as long as the program uses it.
        Gl.DeleteShader(shader);
        return log;
    }

    private static string ReadLog(delegate* unmanaged<uint, int, int*, byte*, void> read, uint objectId)
    {
        var text = stackalloc byte[2048];
        int length;
        read(objectId, 2048, &length, text);
        return Encoding.UTF8.GetString(text, length);
    }

    private int FindUniform(string name)
    {
        if (places.TryGetValue(name, out var place)) return place;
        fixed (byte* text = Encoding.ASCII.GetBytes(name + '\0')) place = Gl.GetUniformLocation(id, text);
        return places[name] = place;
    }
}
