namespace Drawing;

/// <summary>The shader code for materials such as leaves, ground and water.</summary>
internal static partial class ShaderText
{
    /// <summary>
    /// The numbers of the materials, which must match <see cref="Engine.Material"/>. A vertex stores its material's number plus a value,
    /// such as how far a leaf sways.
    /// </summary>
    private const string Materials = """
        const float Soft = -10.0;
        const float Leaves = 0.0;
        const float Ground = 10.0;
        const float Lamp = 20.0;
        const float Water = 30.0;

        bool isOf(float matter, float word) { return abs(matter - word) < 5.0; }

        """;

    /// <summary>
    /// Seconds after which the shaders' clock restarts at 0, to keep it precise. All movements repeat after this time, so players don't
    /// notice.
    /// </summary>
    internal const double Round = 20480;

    /// <summary>Moves leaves in the wind. Vertices that are near each other move together.</summary>
    private const string Wind = """
        uniform float time;

        // Returns a smooth wave between -1 and 1, which repeats whenever the parameter grows by 1. It is faster than a sine.
        float swing(float turns) {
          float way = abs(fract(turns) * 2.0 - 1.0);
          return way * way * (6.0 - 4.0 * way) - 1.0;
        }

        vec3 blown(vec3 world, float sway) {
        #ifdef SIMPLE
          world.xz += vec2(1.0, 0.6) * sway * (0.5 + swing(0.275 * time + dot(world, vec3(0.1, 0.14, 0.08))));
        #else
          float gust = sway * (0.6 + 0.4 * swing(0.1 * time - 0.008 * world.x - 0.005 * world.z));
          world.x += gust * (0.5 + swing(0.275 * time + dot(world, vec3(0.1, 0.14, 0.08))));
          world.z += gust * 0.6 * swing(0.375 * time + dot(world, vec3(0.14, 0.11, 0.05)));
        #endif
          return world;
        }

        """;

    private const string Noise = """
        // Returns a value from 0 to 1 that looks random, but changes smoothly from place to place. The pattern repeats every 1024 units.
        float noise(vec2 at) {
          vec2 corner = floor(at);
          vec2 share = at - corner;
          share *= share * (3.0 - 2.0 * share);
          const uvec2 step = uvec2(2166483157u, 3124913629u);
          ivec2 place = ivec2(corner);
          uvec2 here = uvec2(place & 1023) * step;
          uvec2 next = uvec2(place + 1 & 1023) * step;
          uvec4 mixed = uvec4(here.x ^ here.y, next.x ^ here.y, here.x ^ next.y, next.x ^ next.y);
          mixed = (mixed ^ (mixed >> 15)) * 1729430113u;
          vec4 four = vec4(ivec4(mixed >> 16)) / 65535.0;
          vec2 two = mix(four.xz, four.yw, share.x);
          return mix(two.x, two.y, share.y);
        }

        """;

    /// <summary>Makes a colour lighter and darker from place to place. Small spots are only visible from nearby.</summary>
    private const string Mottles = """
        vec3 mottled(vec3 paint, float strength, vec2 at, float far) {
          float broad = 0.6 * noise(0.13 * at) + 0.4 * noise(0.41 * at + 7.0);
          float fine = 0.5 * noise(2.3 * at) + 0.5 * noise(at * vec2(7.0, 5.0));
          float light = 1.4 * (broad - 0.5) + 0.6 * (fine - 0.5) / (1.0 + 0.06 * far);
          return paint * (1.0 + light * strength * vec3(1.15, 1.0, 0.7));
        }

        """;

    private const string Lamps = """
        uniform int lamps;
        uniform vec4 lampPlaces[6]; // xyz is the position, and w is how far the lamp shines
        uniform vec4 lampLights[6];

        vec3 lampLight(vec3 place, vec3 n) {
          vec3 sum = vec3(0.0);
          for (int i = 0; i < lamps; i++) {
            vec3 way = lampPlaces[i].xyz - place;
            float far = length(way);
            float near = max(1.0 - far * far / (lampPlaces[i].w * lampPlaces[i].w), 0.0);
            sum += lampLights[i].rgb * near * near * (0.25 + 0.75 * max(dot(n, way) / far, 0.0));
          }
          return sum;
        }

        """;

    /// <summary>Draws water with waves, foam, and a lighter colour near the shore. The colour of the mesh is ignored.</summary>
    private const string Waves = """
        uniform float time;

        vec2 waves(vec2 at) { return vec2(noise(0.9 * at + time * vec2(0.35, 0.2)), noise(2.3 * at + time * vec2(-0.3, 0.45))); }

        // Returns the normal for reflections of the sun. Also calculates the water's colour, and a flatter normal for its lighting.
        vec3 water(vec2 at, float toShore, vec3 look, float far, out vec3 paint, out vec3 n) {
          float near = 1.0 / (1.0 + 0.02 * far);
          vec2 wave = waves(at);
          vec2 slope = near * vec2(dot(waves(at + vec2(0.35, 0.0)) - wave, vec2(1.0)), dot(waves(at + vec2(0.0, 0.35)) - wave, vec2(1.0)));
          vec3 mirror = normalize(vec3(-0.5 * slope.x, 1.0, -0.5 * slope.y));
          n = normalize(vec3(-0.2 * slope.x, 1.0, -0.2 * slope.y));
          toShore = abs(toShore);
          paint = mix(vec3(0.124, 0.565, 0.783), vec3(0.063, 0.413, 0.672), smoothstep(15.0, 90.0, toShore));
          paint = mix(paint, vec3(0.539, 0.905, 0.863), 0.85 * exp(-toShore / 2.5));
          paint = mix(paint, pow(horizon, vec3(2.2)), 0.02 + 0.4 * pow(1.0 - clamp(dot(mirror, -look), 0.0, 1.0), 5.0));
          paint *= 1.0 + 0.14 * near * (wave.x - 0.5);
          // Add foam at the shore, and lines of foam that move towards it.
          float wet = toShore + 1.1 * (wave.x - 0.5);
          float lines = 0.55 * smoothstep(0.62, 0.75, sin(2.2 * wet + 0.7853982 * time + 2.0 * wave.y)) * (1.0 - smoothstep(0.8, 3.4, wet));
          paint = mix(paint, vec3(0.92, 0.97, 1.0), 0.85 * max(1.0 - smoothstep(0.35, 0.5, wet), lines));
          return mirror;
        }

        """;
}
