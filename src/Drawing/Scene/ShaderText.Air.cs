/*
 * Builds the colour of the sky and the haze that distant things fade into, so that both follow the
 * same light values. `Sun` declares the uniforms, and `Air` puts its functions after them, so a
 * shader that includes `Air` must not add `Sun` again. `SkyVertex` turns each corner into a view
 * direction by subtracting its point on the near plane from that on the far plane, and
 * `SkyFragment` normalizes this after interpolation.
 */
namespace Drawing;

/// <summary>The shader code for haze and sky.</summary>
internal static partial class ShaderText
{
    /// <summary>The scene's light, which is set by <see cref="Daylight.PassTo"/>.</summary>
    private const string Sun = """
        uniform vec3 sunDirection;
        uniform vec3 sunColor;
        uniform vec3 skyLight;
        uniform vec3 groundLight;
        uniform vec3 skyRim;
        uniform vec3 skyTop;
        uniform vec3 horizon;
        uniform vec3 sunGlow;
        uniform vec2 fog;

        """;

    /// <summary>
    /// `towardSun` and `airColor` need a look of length 1, but `haze` needs the whole way from the
    /// eye, with its length in `far`. The glow grows with the fourth power of the cosine: 60
    /// degrees from the sun it's 0.5, so `sunGlow` gets a share of only 0.6 * 0.0625 = 0.0375. Haze
    /// is 0 up to the distance `fog.x`, and thins out from 4 units above the eye.
    /// </summary>
    private const string Air = Sun + """
        float towardSun(vec3 look) { return max(dot(look, -sunDirection), 0.0); }

        // The air is brighter in the direction of the sun.
        vec3 airColor(vec3 look) {
          float near = towardSun(look) * towardSun(look);
          return mix(horizon, sunGlow, 0.6 * near * near);
        }

        // Returns how much haze covers an object, from 0 to 1. There is less haze high up, so that clouds stay white.
        float haze(vec3 way, float far) { return (1.0 - exp(-max(far - fog.x, 0.0) * fog.y)) * exp(-0.03 * max(way.y - 4.0, 0.0)); }

        """;

    /// <summary>The vertex shader for the sky. It draws one triangle over the whole picture, behind all objects.</summary>
    public const string SkyVertex = """
        layout(location = 0) in vec3 position;
        uniform mat4 unview;
        out vec3 way;

        void main() {
          vec4 near = vec4(position.xy, -1.0, 1.0) * unview;
          vec4 far = vec4(position.xy, 1.0, 1.0) * unview;
          way = far.xyz / far.w - near.xyz / near.w;
          gl_Position = vec4(position.xy, 1.0, 1.0);
        }
        """;

    /// <summary>The fragment shader for the sky. SIMPLE leaves out the sun.</summary>
    public const string SkyFragment = Air + """
        in vec3 way;
        out vec4 result;

        void main() {
          vec3 look = normalize(way);
          float up = max(look.y, 0.0);
        #ifdef SIMPLE
          float below = max(1.0 - 1.7 * up, 0.0);
          vec3 sky = mix(skyTop, horizon, below * below);
        #else
          vec3 sky = mix(horizon, skyTop, 1.0 - exp(-4.2 * up));
          float sun = towardSun(look);
          sky = mix(sky, sunGlow, 0.6 * pow(sun, 4.0) * exp(-2.0 * up));
          sky += sunGlow * (0.25 * pow(sun, 60.0) + 0.5 * smoothstep(0.9993, 0.9996, sun));
        #endif
          result = vec4(sky, 1.0);
        }
        """;
}
