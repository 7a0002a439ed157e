using System.Numerics;
using Engine;
using Raylib_cs;

namespace Drawing;

/// <summary>The one shader that the world is lit by, and the plain one that fills the shadow map.</summary>
internal sealed unsafe class SceneShader
{
    private const string Vertex = """
        #version 330
        layout(location = 0) in vec3 position;
        layout(location = 1) in vec3 normal;
        layout(location = 2) in vec4 color;
        layout(location = 3) in vec4 placeX;
        layout(location = 4) in vec4 placeY;
        layout(location = 5) in vec4 placeZ;
        layout(location = 6) in vec4 tint;
        layout(location = 7) in vec4 glow;
        uniform vec4 camera[4];
        uniform vec4 sun[4];
        uniform float inflate;
        out vec3 at;
        out vec3 facing;
        out vec3 shade;
        out vec4 base;
        out vec3 light;
        void main() {
            vec3 size = placeX.xyz * placeX.xyz + placeY.xyz * placeY.xyz + placeZ.xyz * placeZ.xyz;
            vec3 upright = normal / max(size, vec3(1e-8));
            facing = normalize(vec3(dot(placeX.xyz, upright), dot(placeY.xyz, upright), dot(placeZ.xyz, upright)));
            vec4 p = vec4(position, 1.0);
            at = vec3(dot(placeX, p), dot(placeY, p), dot(placeZ, p)) + facing * inflate;
            vec4 w = vec4(at, 1.0);
            gl_Position = vec4(dot(camera[0], w), dot(camera[1], w), dot(camera[2], w), dot(camera[3], w));
            // A little off the surface, or round things would shade themselves.
            w.xyz += facing * 0.06;
            shade = vec3(dot(sun[0], w), dot(sun[1], w), dot(sun[2], w)) * 0.5 + 0.5;
            base = color * tint;
            base.rgb *= base.rgb;
            light = glow.rgb * glow.a;
        }
        """;

    private const string Fragment = """
        #version 330
        in vec3 at;
        in vec3 facing;
        in vec3 shade;
        in vec4 base;
        in vec3 light;
        out vec4 result;
        uniform sampler2D shadows;
        uniform vec3 toSun;
        uniform vec3 eye;
        uniform vec3 sunLight;
        uniform vec3 skyLight;
        uniform vec3 groundLight;
        uniform vec3 horizon;
        uniform vec2 fog;
        uniform float plain;
        float lit(vec3 n) {
            if (SHADOWS == 0 || shade.z > 1.0 || any(lessThan(shade.xy, vec2(0.0))) || any(greaterThan(shade.xy, vec2(1.0)))) return 1.0;
            float depth = shade.z - max(0.0016 * (1.0 - dot(n, toSun)), 0.0005);
            vec2 texel = 1.0 / vec2(textureSize(shadows, 0));
        #if SHADOWS == 1
            vec2 f = fract(shade.xy / texel - 0.5);
            vec2 p = (floor(shade.xy / texel - 0.5) + 0.5) * texel;
            vec4 s = step(depth, vec4(texture(shadows, p).r, texture(shadows, p + vec2(texel.x, 0)).r, texture(shadows, p + vec2(0, texel.y)).r, texture(shadows, p + texel).r));
            return mix(mix(s.x, s.y, f.x), mix(s.z, s.w, f.x), f.y);
        #else
            float s = 0.0;
            for (int x = -1; x <= 1; x++) for (int y = -1; y <= 1; y++) s += step(depth, texture(shadows, shade.xy + vec2(x, y) * texel * 1.2).r);
            return s / 9.0;
        #endif
        }
        void main() {
            if (plain > 0.0) { result = vec4(sqrt(base.rgb), base.a); return; }
            vec3 n = normalize(facing);
            vec3 view = eye - at;
            float away = length(view);
            float front = max(dot(n, toSun), 0.0);
            if (front > 0.0) front *= lit(n);
            float edge = 1.0 - max(dot(n, view / away), 0.0);
            vec3 c = base.rgb * (mix(groundLight, skyLight, n.y * 0.5 + 0.5) + sunLight * front) + edge * edge * edge * 0.16 * skyLight + light;
            c = sqrt(c);
            float haze = 1.0 - exp(-max(away - fog.x, 0.0) * fog.y);
            result = vec4(mix(c, horizon, haze), base.a);
        }
        """;

    private const string ShadowFragment = """
        #version 330
        void main() { }
        """;

    private readonly Dictionary<string, int> places = [];

    private SceneShader(string fragment) => Id = Load(Vertex, fragment);

    public uint Id { get; }

    /// <param name="softness">0 no shadows, 1 smooth edges from four samples, 2 soft ones from nine.</param>
    public static SceneShader Lit(int softness) => new(Fragment.Replace("#version 330", $"#version 330\n#define SHADOWS {softness}"));

    public static SceneShader Shadow() => new(ShadowFragment);

    public void Set(string name, in Matrix4x4 matrix)
    {
        var columns = Matrix4x4.Transpose(matrix);
        Rlgl.SetUniform(Place(name), &columns, (int)ShaderUniformDataType.Vec4, 4);
    }

    public void Set(string name, Vector3 value) => Rlgl.SetUniform(Place(name), &value, (int)ShaderUniformDataType.Vec3, 1);

    public void Set(string name, Vector2 value) => Rlgl.SetUniform(Place(name), &value, (int)ShaderUniformDataType.Vec2, 1);

    public void Set(string name, float value) => Rlgl.SetUniform(Place(name), &value, (int)ShaderUniformDataType.Float, 1);

    public void Set(string name, int value) => Rlgl.SetUniform(Place(name), &value, (int)ShaderUniformDataType.Int, 1);

    public void Set(Sun? sun, Vector3 toSun)
    {
        Set("toSun", toSun);
        Set("sunLight", Square(sun?.Light ?? Color.White));
        var ambient = sun?.Ambient ?? 0.62f;
        Set("skyLight", Rgb(sun?.Sky ?? Color.White) * ambient);
        Set("groundLight", Rgb(sun?.Ground ?? Color.White) * ambient);
        Set("horizon", Rgb(sun?.Horizon ?? Color.White));
        Set("fog", sun?.Fog ?? new Vector2(1e6f, 0));
    }

    private static Vector3 Rgb(Color color) => new(color.R, color.G, color.B);

    private static Vector3 Square(Color color) => Rgb(color) * Rgb(color);

    private static uint Load(string vertex, string fragment)
    {
        var shader = Raylib.LoadShaderFromMemory(vertex, fragment);
        return shader.Id;
    }

    private int Place(string name)
    {
        if (places.TryGetValue(name, out var place)) return place;
        using var text = new Utf8Buffer(name);
        return places[name] = Rlgl.GetLocationUniform(Id, text.AsPointer());
    }
}
