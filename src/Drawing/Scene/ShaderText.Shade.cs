/*
 * Calculates in the fragment shader how much sunlight and skylight shadows take away.
 * `SolidVertex` passes the place on the sun's map in `shade`, already moved a little towards the
 * light, and `SolidFragment` hands it on to `dark`, whose result it subtracts from 1. With SHADE,
 * `dark` fills in from `farMap` where the near map fades out, and `openness` dims the skylight
 * using `skyMap`. SIMPLE makes `sunMap` a comparing sampler, which `covered` can't take, so SOFT
 * and SIMPLE must not be defined together. Only SHADE reads the `place` given to `dark`, which is
 * why SIMPLE can pass zeros.
 */
namespace Drawing;

/// <summary>The shader code for shadows.</summary>
internal static partial class ShaderText
{
    /// <summary>
    /// `depths` returns texels in the order of `textureGather`: upper left, upper right, lower
    /// right, lower left, with y upwards. `between` relies on it, so the fallback must keep it.
    /// `covered` compares each depth before blending: midway between two covered and two free
    /// texels, it gives 0.5. Limiting z to 1 keeps texels of depth 1 from covering anything.
    /// `inside` is 1 up to about 0.33 from the map's centre and 0 from 0.5. In `openness`, blockers
    /// lose weight from 2 units above the place and count for nothing from 7.
    /// </summary>
    private const string Shade = """
        centroid in vec3 shade;
        uniform float shadeStrength;
        #ifdef SIMPLE
        uniform sampler2DShadow sunMap;
        #else
        uniform sampler2D sunMap;
        #endif

        // A surface is in shadow if another one is nearer to the light by more than this.
        const float Hair = 0.0001;

        // Returns the depths of the four texels around a point, and the point's position between them.
        vec4 depths(sampler2D map, vec2 at, out vec2 share) {
          vec2 size = vec2(textureSize(map, 0));
          vec2 texel = at * size - 0.5;
          share = fract(texel);
        #ifdef GL_ARB_texture_gather
          return textureGather(map, (floor(texel) + 1.0) / size);
        #else
          ivec2 t = ivec2(floor(texel));
          return vec4(texelFetch(map, t + ivec2(0, 1), 0).r, texelFetch(map, t + ivec2(1, 1), 0).r,
                      texelFetch(map, t + ivec2(1, 0), 0).r, texelFetch(map, t, 0).r);
        #endif
        }

        float between(vec4 four, vec2 share) { return mix(mix(four.w, four.z, share.x), mix(four.x, four.y, share.x), share.y); }

        // Returns how dark the shadow at a point is, from 0 to 1, with a smooth edge.
        float covered(sampler2D map, vec3 at, float gap) {
          vec2 share;
          return between(step(depths(map, at.xy, share), vec4(min(at.z, 1.0) - gap)), share);
        }

        // Returns how strong shadows are at a point on the map. They fade out towards its edge, so that they don't appear suddenly.
        float inside(vec3 at) {
          vec2 off = at.xy - 0.5;
          return clamp(7.0 * (0.25 - dot(off, off)), 0.0, 1.0);
        }

        #ifdef SHADE
        uniform sampler2D farMap;
        uniform sampler2D skyMap;
        uniform mat4 farView;
        uniform mat4 skyView;

        // Returns how much light from the sky reaches a place, from 0 to 1. Objects around the place block some of it.
        float openness(vec3 place, vec3 n) {
          vec3 at = (vec4(place + n * 0.25, 1.0) * skyView).xyz;
          float strength = 0.6 * shadeStrength * smoothstep(0.05, 0.8, n.y) * inside(at);
          if (strength == 0.0) return 1.0;
          float turn = 1.4 * fract(dot(gl_FragCoord.xy, vec2(0.7549, 0.5698)));
          float sum = 0.0;
          for (int i = 0; i < 8; i++) {
            float r = sqrt((float(i) + 0.5) / 8.0);
            vec2 share;
            // The map is 46 units wide and 120 units deep.
            vec4 above = 120.0 * (min(at.z, 1.0) - depths(skyMap, at.xy + 1.2 / 46.0 * r * vec2(cos(turn), sin(turn)), share));
            sum += between(clamp(above / (0.3 + r), 0.0, 1.0) * clamp(1.4 - 0.2 * above, 0.0, 1.0), share);
            turn += 2.4;
          }
          return 1.0 - strength * sum / 8.0;
        }
        #endif

        float dark(vec3 place) {
        #ifdef SOFT
          // Turn the four sample points a little. Shadow edges look softer if they reach the points one after another.
          vec2 way = vec2(2.1, 0.7) / float(textureSize(sunMap, 0).x);
          vec2 across = vec2(-way.y, way.x);
          float sum = 0.25 * (covered(sunMap, shade + vec3(way, 0.0), Hair) + covered(sunMap, shade - vec3(way, 0.0), Hair)
            + covered(sunMap, shade + vec3(across, 0.0), Hair) + covered(sunMap, shade - vec3(across, 0.0), Hair));
        #elif defined(SIMPLE)
          // Let the driver compare the depths, which is faster if there is no graphics card.
          float sum = 1.0 - texture(sunMap, vec3(shade.xy, min(shade.z, 1.0) - Hair));
        #else
          float sum = covered(sunMap, shade, Hair);
        #endif
          float near = inside(shade);
          sum *= near;
        #ifdef SHADE
          if (near < 1.0) {
            vec3 far = (vec4(place, 1.0) * farView).xyz;
            sum += (1.0 - near) * inside(far) * covered(farMap, far, 0.0015);
          }
        #endif
          return sum * shadeStrength;
        }

        """;
}
