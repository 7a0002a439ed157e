namespace Drawing;

/// <summary>The shader programs for solid objects. Each one is created when it is first needed.</summary>
internal sealed class SolidPrograms
{
    private readonly GlProgram?[] programs = new GlProgram?[1024];
    private GlProgram? current;

    [Flags]
    public enum Kind
    {
        Instanced = 1,
        Picture = 2,
        Soft = 4,
        Depth = 8,
        Outline = 16,
        Simple = 32,
        Shade = 64,
        Surface = 128,

        /// <summary>There is no shadow on the object.</summary>
        Open = 256,

        /// <summary>There is no haze in front of the object.</summary>
        Clear = 512,
    }

    /// <summary>Must be called before a new view is drawn, because the programs still have the settings of the previous one.</summary>
    public void Begin() => current = null;

    public GlProgram UseProgram(Kind kind, SceneView view, in Daylight light, Shadows shadows)
    {
        // With simple lighting and in shadow maps, ground and water look like any other object.
        if ((kind & (Kind.Simple | Kind.Depth)) != 0) kind &= ~Kind.Surface;
        var program = programs[(int)kind] ??= new GlProgram(ShaderText.SolidVertex, ShaderText.SolidFragment, GetDefines(kind));
        if (program == current) return program;
        current = program;
        program.Use();
        program.SetUniform("view", view.Matrix);
        program.SetUniform("time", view.Time);
        if ((kind & Kind.Depth) != 0) return program;
        program.SetUniform("eye", view.Eye);
        light.PassTo(program);
        view.Lamps.PassTo(program);
        if ((kind & Kind.Outline) != 0) return program;
        shadows.PassTo(program, (kind & Kind.Shade) != 0);
        return program;
    }

    private static string GetDefines(Kind kind) => kind == 0 ? "" : kind.ToString().ToUpperInvariant().Replace(',', ' ');
}
