using System.Numerics;
using System.Text;
using Raylib_cs;

namespace Drawing;

/// <summary>A shader program on the graphics card.</summary>
internal sealed unsafe class GlProgram
{
    private readonly uint id;
    private readonly Dictionary<string, int> places = [];

    /// <param name="defines">Words that switch parts of the text on.</param>
    public GlProgram(string vertex, string fragment, string defines = "")
    {
        var head = new StringBuilder("#version 330\n#extension GL_ARB_texture_gather : enable\n");
        foreach (var word in defines.Split(' ', StringSplitOptions.RemoveEmptyEntries)) head.Append("#define ").Append(word).Append('\n');
        fixed (byte* vertexText = Encoding.ASCII.GetBytes(head + vertex + '\0'))
        fixed (byte* fragmentText = Encoding.ASCII.GetBytes(head + fragment + '\0'))
            id = Rlgl.LoadShaderCode((sbyte*)vertexText, (sbyte*)fragmentText);
        if (id == 0 || id == Rlgl.GetShaderIdDefault())
            throw new InvalidOperationException("The graphics driver refuses a shader; the lines above say why. OpenGL 3.3 is needed.");
    }

    public void Use() => Rlgl.EnableShader(id);

    /// <summary>Sets a matrix for row vectors, as all of the game's are: "point * matrix" in the shader as well.</summary>
    public void Set(string name, in Matrix4x4 value) => Rlgl.SetUniformMatrix(PlaceOf(name), value);

    public void Set(string name, Vector3 value) => Rlgl.SetUniform(PlaceOf(name), &value, (int)ShaderUniformDataType.Vec3, 1);

    public void Set(string name, Vector2 value) => Rlgl.SetUniform(PlaceOf(name), &value, (int)ShaderUniformDataType.Vec2, 1);

    public void Set(string name, ReadOnlySpan<Vector4> values)
    {
        fixed (Vector4* data = values) Rlgl.SetUniform(PlaceOf(name), data, (int)ShaderUniformDataType.Vec4, values.Length);
    }

    public void Set(string name, int value) => Rlgl.SetUniform(PlaceOf(name), &value, (int)ShaderUniformDataType.Int, 1);

    public void Set(string name, float value) => Rlgl.SetUniform(PlaceOf(name), &value, (int)ShaderUniformDataType.Float, 1);

    /// <summary>Binds a texture to a slot that the shader reads by name.</summary>
    public void SetTexture(string name, int slot, uint texture)
    {
        Rlgl.ActiveTextureSlot(slot);
        Rlgl.EnableTexture(texture);
        Rlgl.SetUniform(PlaceOf(name), &slot, (int)ShaderUniformDataType.Int, 1);
        Rlgl.ActiveTextureSlot(0);
    }

    private int PlaceOf(string name)
    {
        if (places.TryGetValue(name, out var place)) return place;
        fixed (byte* text = Encoding.ASCII.GetBytes(name + '\0')) place = Rlgl.GetLocationUniform(id, (sbyte*)text);
        return places[name] = place;
    }
}
