using System.Numerics;

namespace Engine;

/// <summary>An animation that changes objects over time, and can call methods.</summary>
/// <remarks>For example, &lt;turn of="arm" keys="0 0 0 0 | 0.5 40 0 0"/&gt; turns the arm by 40 degrees in half a second. Each key is a
/// time in seconds and a value. The element &lt;call at="0.5" method="OnEnd"/&gt; calls a method.</remarks>
public sealed class AnimationClip : IAsset<AnimationClip>
{
    private AnimationClip(string name, float length, bool loops, Track[] tracks, Call[] calls)
    {
        Name = name;
        Length = length;
        Loops = loops;
        Tracks = tracks;
        Calls = calls;
    }

    public string Name { get; }

    public float Length { get; }

    public bool Loops { get; }

    internal Track[] Tracks { get; }

    internal Call[] Calls { get; }

    public static AnimationClip? Read(AssetFile file)
    {
        if (ContentNode.Parse(file) is not { } root) return null;
        root.ReportUnknownAttributes(file, "name", "length", "loop");
        return Read(root, file, root["name"] ?? Path.GetFileNameWithoutExtension(file.Path));
    }

    internal static AnimationClip Read(ContentNode root, AssetFile file, string name)
    {
        var tracks = new List<Track>();
        var calls = new List<Call>();
        var length = 0f;
        foreach (var node in root.Children)
        {
            var isCall = node.Name == "call";
            node.ReportUnknownAttributes(file, isCall ? ["of", "at", "method", "number"] : ["of", "what", "keys", "steps", "even"]);
            if (isCall) calls.Add(Call.Read(node, file));
            else if (Track.Read(node, file) is { } track)
            {
                tracks.Add(track);
                length = MathF.Max(length, track.End);
            }
        }
        foreach (var call in calls) length = MathF.Max(length, call.Time);
        length = root.Read(file, "length", length);
        calls.Sort(static (a, b) => a.Time.CompareTo(b.Time));
        return new AnimationClip(name, MathF.Max(length, 0.001f), root.Read(file, "loop", false), [.. tracks], [.. calls]);
    }

    /// <summary>Finds the object that a track or a method call refers to.</summary>
    /// <param name="path">The object's path or name, or an empty string for the animated object itself.</param>
    private static SceneObject? FindTarget(SceneObject animatedObject, string path) =>
        path.Length == 0 ? animatedObject : animatedObject.Find(path) ?? animatedObject.FindBelow(path);

    internal readonly record struct Call(string Path, float Time, string Method, float Number)
    {
        public static Call Read(ContentNode node, AssetFile file) =>
            new(node["of"] ?? "", node.Read(file, "at", 0f), node["method"] ?? "", node.Read(file, "number", 0f));

        public SceneObject? FindTarget(SceneObject animatedObject) => AnimationClip.FindTarget(animatedObject, Path);
    }

    /// <summary>The values of one animated property over time, such as an object's position.</summary>
    /// <param name="isStepped">Whether the value jumps at each key instead of changing smoothly.</param>
    /// <param name="isEven">Whether the value changes at a constant speed between two keys.</param>
    internal sealed class Track(
        TrackKind kind, string path, string propertyPath, float[] times, Vector4[] values, bool isStepped, bool isEven)
    {
        public TrackKind Kind => kind;

        public string Path => path;

        /// <summary>The class name of the animated component, or an empty string if the track changes the object itself.</summary>
        public string Component { get; } = propertyPath[..Math.Max(propertyPath.IndexOf('.'), 0)];

        public string Setter { get; } = $"set_{propertyPath[(propertyPath.IndexOf('.') + 1)..]}";

        public float End => times[^1];

        public static Track? Read(ContentNode node, AssetFile file)
        {
            if (!Enum.TryParse<TrackKind>(node.Name, true, out var kind))
            {
                file.ReportError(node, $"expected call, {string.Join(", ", Enum.GetNames<TrackKind>()).ToLowerInvariant()}.");
                return null;
            }
            var times = new List<float>();
            var values = new List<Vector4>();
            foreach (var key in (node["keys"] ?? "").Split('|', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
            {
                var space = key.IndexOf(' ');
                if (space < 0
                    || !float.TryParse(key.AsSpan(0, space), out var time)
                    || !TryParseValue(kind, key[(space + 1)..], file, out var value))
                {
                    file.ReportError(node, $"the key \"{key}\" must be a time and {DescribeExpectedValue(kind)}.");
                    continue;
                }
                // Report a full turn between two keys. It ends where it began, so the object wouldn't move at all.
                if (kind == TrackKind.Turn && values.Count > 0 && Vector4.Dot(values[^1], value) < -0.9999f)
                    file.ReportError(
                        node, $"the key \"{key}\" is a whole turn after the one before, which shows none: it needs keys between.");
                times.Add(time);
                values.Add(value);
            }
            if (times.Count > 0)
            {
                return new Track(
                    kind, node["of"] ?? "", node["what"] ?? "", [.. times], [.. values], kind == TrackKind.Show || node["steps"] == "true",
                    node["even"] == "true");
            }
            file.ReportError(node, "a track needs keys.");
            return null;
        }

        public SceneObject? FindTarget(SceneObject animatedObject) => AnimationClip.FindTarget(animatedObject, path);

        public Vector4 GetValueAt(float time)
        {
            if (time <= times[0]) return values[0];
            var next = 1;
            while (next < times.Length && times[next] < time) next++;
            if (next == times.Length) return values[^1];
            if (isStepped) return time >= times[next] ? values[next] : values[next - 1];
            var share = (time - times[next - 1]) / (times[next] - times[next - 1]);
            if (!isEven) share = share * share * (3 - 2 * share);
            var (a, b) = (values[next - 1], values[next]);
            if (kind != TrackKind.Turn) return Vector4.Lerp(a, b, share);
            if (isEven) return Quaternion.Slerp(a.AsQuaternion(), b.AsQuaternion(), share).AsVector4();
            return Vector4.Normalize(Vector4.Lerp(a, Vector4.Dot(a, b) < 0 ? -b : b, share));
        }

        private static string DescribeExpectedValue(TrackKind kind) => kind switch
        {
            TrackKind.Color => "a colour",
            TrackKind.Show => "0 or 1",
            TrackKind.Alpha or TrackKind.Fill or TrackKind.Set => "a number",
            _ => "three numbers",
        };

        private static bool TryParseValue(TrackKind kind, string text, AssetFile file, out Vector4 value)
        {
            value = default;
            var type = kind switch
            {
                TrackKind.Color => typeof(Color),
                TrackKind.Show or TrackKind.Alpha or TrackKind.Fill or TrackKind.Set => typeof(float),
                TrackKind.Turn => typeof(Quaternion),
                _ => typeof(Vector3),
            };
            if (!ContentValue.TryParse(text, type, file.Assets, out var read, out _)) return false;
            value = read switch
            {
                Color color => color.Vector,
                float number => new Vector4(number),
                Quaternion turn => new Vector4(turn.X, turn.Y, turn.Z, turn.W),
                _ => new Vector4((Vector3)read!, 0),
            };
            return true;
        }
    }
}
