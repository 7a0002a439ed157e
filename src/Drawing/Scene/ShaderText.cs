namespace Drawing;

/// <summary>The source code of the scene's shaders.</summary>
internal static partial class ShaderText
{
    /// <summary>Darkens very bright colours a little, so that their shading remains visible.</summary>
    private const string Tone = """
        vec3 toned(vec3 c) {
          vec3 over = max(c - 0.8, 0.0);
          return c - over * over / (over + 0.2);
        }

        """;

    /// <summary>
    /// The vertex shader for solid objects. INSTANCED draws many copies of a mesh, OUTLINE makes the mesh larger, and DEPTH only draws
    /// depths. SIMPLE calculates light only for vertices, which is faster.
    /// </summary>
    public const string SolidVertex = Tone + Sun + Materials + Wind + """
        layout(location = 0) in vec4 corner; // xyz is the position, and w is the material
        layout(location = 1) in vec3 normal;
        layout(location = 2) in vec2 uv;
        layout(location = 3) in vec4 color;
        #ifdef INSTANCED
        layout(location = 4) in vec4 placeX;
        layout(location = 5) in vec4 placeY;
        layout(location = 6) in vec4 placeZ;
        layout(location = 7) in vec4 tint;
        layout(location = 8) in vec4 glow;
        layout(location = 9) in vec4 rim;
        layout(location = 10) in float outline;
        #endif
        uniform mat4 view;
        uniform mat4 sunView;
        uniform vec3 eye;
        // 1 for objects that cast shadows. 0 for others, such as the ground, where shadows must begin right at the feet of the players.
        uniform float ownShadow;
        // How far a surface must be behind another one to be in its shadow. SIMPLE needs a larger gap, because people walk farther between
        // two updates of the shadow map on slow computers.
        #ifdef SIMPLE
        const float Gap = 0.0012;
        #else
        const float Gap = 0.0004;
        #endif
        // "centroid" keeps these values inside the triangle. With smoothed edges, the centre of a pixel can be outside a thin triangle.
        out vec2 part;
        centroid out vec3 shade;
        #ifdef SIMPLE
        centroid out vec4 dim; // the colour in the shade
        centroid out vec3 bright; // added to "dim" in full sunlight
        #else
        centroid out vec4 base;
        centroid out vec3 light;
        // The vector from the eye. World positions can be so large that interpolating them isn't precise enough.
        centroid out vec3 way;
        centroid out vec3 facing;
        centroid out vec3 edge;
        centroid out float made;
        #endif
        // Transparent objects are drawn twice, first only their depth. "invariant" gives both times exactly the same positions.
        invariant gl_Position;

        void main() {
        #ifdef SIMPLE
          vec4 base;
          vec3 light;
        #endif
        #ifdef INSTANCED
          vec4 at = vec4(corner.xyz, 1.0);
          vec3 world = vec3(dot(placeX, at), dot(placeY, at), dot(placeZ, at));
          // Stretching changes normals in the opposite way to positions.
          vec3 stretch = placeX.xyz * placeX.xyz + placeY.xyz * placeY.xyz + placeZ.xyz * placeZ.xyz;
          vec3 straight = normal / max(stretch, vec3(1e-12));
          vec3 n = normalize(vec3(dot(placeX.xyz, straight), dot(placeY.xyz, straight), dot(placeZ.xyz, straight)));
          vec4 painted = color * tint;
          light = glow.rgb * glow.a;
          vec3 shine = rim.a > 0.0 ? rim.rgb * rim.a : skyRim;
        #else
          vec3 world = corner.xyz;
          vec3 n = normal;
          vec4 painted = color;
          light = vec3(0.0);
          vec3 shine = skyRim;
        #endif
          float matter = corner.w;
          world = blown(world, isOf(matter, Leaves) ? matter : 0.0);
        #ifdef OUTLINE
          world += n * outline;
          base = tint;
        #endif
          part = uv;
          // Move the point away from the surface a little. Otherwise, the object would cast shadows on itself.
          shade = (vec4(world + n * (0.09 * ownShadow), 1.0) * sunView).xyz;
          shade.z -= Gap * ownShadow;
        #ifdef SIMPLE
          base = vec4(painted.rgb * painted.rgb, painted.a);
          light += base.rgb * mix(groundLight, skyLight, n.y * 0.5 + 0.5);
          float soft = isOf(matter, Soft) ? matter - Soft : 0.0;
          vec3 sun = base.rgb * sunColor;
          light += sun * soft;
          vec3 sunlight = sun * ((1.0 - soft) * max(dot(n, -sunDirection), 0.0));
        #ifdef INSTANCED
          // Show a bright edge only on objects with their own edge colour. With so few vertices, other edges would hardly be visible.
          float grazing = rim.a > 0.0 ? 1.0 - abs(dot(n, normalize(eye - world))) : 0.0;
          light += shine * (grazing * grazing * grazing);
        #endif
          if (isOf(matter, Lamp)) {
            light = base.rgb * (matter - Lamp);
            sunlight = vec3(0.0);
          }
          // Calculate the colour both in the shadow and in the sun, so that the fragment shader can mix them.
          vec3 shaded = sqrt(toned(light));
          vec3 sunny = sqrt(toned(light + sunlight));
        #ifdef OPEN
          shaded = sunny;
        #endif
          dim = vec4(shaded, base.a);
          bright = sunny - shaded;
        #elif !defined(OUTLINE)
          base = vec4(pow(painted.rgb, vec3(2.2)), painted.a);
        #endif
        #ifndef SIMPLE
          way = world - eye;
          facing = n;
          edge = shine;
          made = matter;
        #endif
          gl_Position = vec4(world, 1.0) * view;
        }
        """;

    public const string SolidFragment = Tone + Air + Materials + Noise + Mottles + Waves + Lamps + Shade + """
        in vec2 part;
        #ifdef SIMPLE
        centroid in vec4 dim;
        centroid in vec3 bright;
        #else
        centroid in vec4 base;
        centroid in vec3 light;
        centroid in vec3 way;
        centroid in vec3 facing;
        centroid in vec3 edge;
        centroid in float made;
        #endif
        uniform vec3 eye;
        uniform sampler2D picture;
        out vec4 result;

        void main() {
        #if defined(DEPTH)
          result = vec4(1.0);
        #elif defined(SIMPLE)
          vec3 c = dim.rgb;
          float opacity = dim.a;
        #ifndef OPEN
          c += bright * (1.0 - dark(vec3(0.0)));
        #endif
        #ifdef PICTURE
          vec4 texel = texture(picture, part);
          c *= texel.rgb;
          opacity *= texel.a;
        #endif
        #ifndef CLEAR
          float far = max(1.0 / gl_FragCoord.w - fog.x, 0.0) * fog.y;
          c = mix(c, horizon, far / (far + 1.0));
        #endif
          result = vec4(c * opacity, opacity);
        #else
          vec3 place = eye + way;
          float far = length(way);
          vec3 look = way / far;
        #ifdef OUTLINE
          vec3 c = base.rgb;
          float opacity = 1.0;
        #else
          vec3 paint = base.rgb;
          float opacity = base.a;
        #ifdef PICTURE
          vec4 texel = texture(picture, part);
          paint *= pow(texel.rgb, vec3(2.2));
          opacity *= texel.a;
        #endif
          vec3 n = normalize(facing);
          vec3 own = light;
          float sun = 1.0 - dark(place);
          float sky = 1.0;
        #ifdef SHADE
          sky = openness(place, n);
          sun *= 0.5 + 0.5 * sky;
        #endif
        #ifdef SURFACE
          if (isOf(made, Water)) {
            vec3 mirror = water(place.xz, part.x, look, far, paint, n);
            own += 0.9 * sun * sunColor * smoothstep(0.986, 0.996, towardSun(reflect(look, mirror)));
          }
          if (isOf(made, Ground)) paint = mottled(paint, made - Ground, place.xz, far);
        #endif
          sun *= max(dot(n, -sunDirection), 0.0);
          if (isOf(made, Soft)) sun = mix(made - Soft, 1.0, sun);
          float grazing = 1.0 - max(dot(n, -look), 0.0);
          vec3 c = paint * (sky * mix(groundLight, skyLight, n.y * 0.5 + 0.5) + sunColor * sun + lampLight(place, n))
            + edge * (grazing * grazing * grazing) + own;
          if (isOf(made, Lamp)) c = paint * (made - Lamp);
          c = pow(toned(c), vec3(1.0 / 2.2));
        #endif
          result = vec4(mix(c, airColor(look), haze(way, far)) * opacity, opacity);
        #endif
        }
        """;

    /// <summary>The vertex shader that copies the finished scene into the window.</summary>
    public const string UnderlayVertex = """
        layout(location = 2) in vec2 uv;
        out vec2 part;

        void main() {
          part = uv;
          gl_Position = vec4(2.0 * uv - 1.0, -1.0, 1.0);
        }
        """;

    public const string UnderlayFragment = """
        in vec2 part;
        uniform sampler2D picture;
        out vec4 result;

        void main() { result = texture(picture, part); }
        """;

    /// <summary>The vertex shader for sprites, text, lines and particles. Haze changes their colours, but light doesn't.</summary>
    public const string FlatVertex = Air + """
        layout(location = 0) in vec3 position;
        layout(location = 1) in vec2 uv;
        layout(location = 2) in vec4 color;
        uniform mat4 view;
        uniform vec3 eye;
        out vec2 part;
        out vec4 tint;
        out vec4 air;

        void main() {
          part = uv;
          tint = color;
          vec3 way = position - eye;
          float far = length(way);
          air = vec4(airColor(way / far), haze(way, far));
          gl_Position = vec4(position, 1.0) * view;
        }
        """;

    public const string FlatFragment = """
        in vec2 part;
        in vec4 tint;
        in vec4 air;
        uniform sampler2D picture;
        out vec4 result;

        void main() {
          vec4 c = texture(picture, part) * tint;
          result = vec4(mix(c.rgb, air.rgb * c.a, air.a), c.a);
        }
        """;
}
