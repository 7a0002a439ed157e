namespace Engine;

/// <summary>The states of an animator, and the transitions between them.</summary>
/// <remarks>A transition can have conditions, such as "!isSitting" or "speed > 0.1", joined with "&amp;".</remarks>
public sealed class AnimationController : IAsset<AnimationController>
{
    private AnimationController() { }

    public List<Parameter> Parameters { get; } = [];

    internal List<LayerPlan> Layers { get; } = [];

    public static AnimationController? Read(AssetFile file)
    {
        if (ContentNode.Parse(file) is not { } root) return null;
        var controller = new AnimationController();
        foreach (var node in root.Children)
            if (Enum.TryParse<ParameterKind>(node.Name, true, out var kind))
                foreach (var name in (node["names"] ?? node["name"] ?? "").Split(' ', StringSplitOptions.RemoveEmptyEntries))
                    controller.Parameters.Add(new Parameter(name, kind, node.Read(file, "value", 0f)));
        // If there is only one layer, its states may be written without a "layer" element around them.
        if (root.Children.All(node => node.Name != "layer") || root.Children.Any(node => node.Name == "state"))
            controller.Layers.Add(controller.ReadLayer(root, file));
        foreach (var node in root.Children)
            if (node.Name == "layer") controller.Layers.Add(controller.ReadLayer(node, file));
        return controller;
    }

    /// <summary>Returns a number that identifies an animation state on all clients.</summary>
    /// <param name="path">The names of the layer and the state, such as "Base Layer.run".</param>
    public static int HashStatePath(string path)
    {
        var hash = 2166136261u;
        foreach (var letter in path) hash = (hash ^ letter) * 16777619u;
        return (int)hash;
    }

    /// <summary>Lists references to missing objects and methods, so that tests can find mistakes in content files.</summary>
    public IEnumerable<string> FindMissingTargets(SceneObject animatedObject)
    {
        foreach (var state in Layers.SelectMany(layer => layer.States))
        {
            if (state.Clip is not { } clip) continue;
            foreach (var track in clip.Tracks)
                if (track.FindTarget(animatedObject) is null) yield return $"the state \"{state.Name}\" changes \"{track.Path}\"";
            foreach (var call in clip.Calls)
                if (call.FindTarget(animatedObject) is not { } target || !CanHandleCall(target, call.Method))
                    yield return $"the state \"{state.Name}\" calls {call.Method}";
        }

        // Accept any method on an object without game components, because code may add the right component later.
        static bool CanHandleCall(SceneObject target, string method) =>
            target.Components.All(component => component.GetType().Assembly == typeof(Component).Assembly)
            || target.Components.Any(component => Binding.FindMethod(component.GetType(), method) is not null);
    }

    private LayerPlan ReadLayer(ContentNode node, AssetFile file)
    {
        var layer = new LayerPlan(node["name"] ?? "Base Layer");
        foreach (var child in node.Children)
            if (child.Name == "state") layer.States.Add(ReadState(child, file, layer.Name));
        foreach (var child in node.Children)
            if (child.Name == "go") ReadTransition(child, file, layer);
        if (layer.States.Count == 0) file.ReportError(node, "a layer needs states.");
        return layer;
    }

    private static StatePlan ReadState(ContentNode node, AssetFile file, string layer)
    {
        var name = node["name"] ?? "";
        AnimationClip? clip = null;
        node.ReportUnknownAttributes(file, "name", "clip", "speed", "length", "loop");
        if (node["clip"] is { } path && !node.Attributes.Find(attribute => attribute.Name == "clip").TryRead(file, out clip)) clip = null;
        // A short clip may be written inside its state, instead of in a file of its own.
        if (node.Children.Count > 0) clip = AnimationClip.Read(node, file, name);
        return new StatePlan(name, HashStatePath($"{layer}.{name}"), clip, node.Read(file, "speed", 1f));
    }

    private void ReadTransition(ContentNode node, AssetFile file, LayerPlan layer)
    {
        node.ReportUnknownAttributes(file, "from", "to", "when", "after", "over");
        var to = layer.States.FindIndex(state => state.Name == node["to"]);
        if (to < 0)
        {
            file.ReportError(node, $"there is no state \"{node["to"]}\" to go to.");
            return;
        }
        var conditions = new List<Condition>();
        foreach (var text in (node["when"] ?? "").Split('&', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
            if (ReadCondition(text, node, file) is { } condition) conditions.Add(condition);
        var after = node["after"] is null ? -1 : node.Read(file, "after", 1f);
        var transition = new Transition(to, [.. conditions], after, node.Read(file, "over", 0.12f));
        foreach (var from in (node["from"] ?? "*").Split(' '))
        {
            if (from == "*") layer.TransitionsFromAnyState.Add(transition);
            else if (layer.States.Find(state => state.Name == from) is { } state) state.Transitions.Add(transition);
            else file.ReportError(node, $"there is no state \"{from}\" to go from.");
        }
    }

    private Condition? ReadCondition(string text, ContentNode node, AssetFile file)
    {
        var words = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var wanted = !words[0].StartsWith('!');
        var index = Parameters.FindIndex(parameter => parameter.Name == words[0].TrimStart('!'));
        if (index < 0) file.ReportError(node, $"there is no parameter \"{words[0].TrimStart('!')}\".");
        else if (words.Length == 1) return new Condition(index, wanted ? '=' : '!', 1);
        else if (words.Length == 3 && words[1] is "<" or ">" && float.TryParse(words[2], out var limit))
            return new Condition(index, words[1][0], limit);
        else file.ReportError(node, $"the condition \"{text}\" can't be read.");
        return null;
    }

    public readonly record struct Parameter(string Name, ParameterKind Kind, float Start);

    internal readonly record struct Condition(int ParameterIndex, char Comparison, float Limit)
    {
        public bool IsMetBy(float parameterValue) => Comparison switch
        {
            '<' => parameterValue < Limit,
            '>' => parameterValue > Limit,
            '!' => parameterValue == 0,
            _ => parameterValue != 0,
        };
    }

    /// <param name="MinProgress">How much of the clip must have been played before the transition can start, where 1 is the whole clip. A
    /// negative value means that it can start at any time.</param>
    /// <param name="Over">The duration of the blend between the two poses, in seconds.</param>
    internal sealed record Transition(int TargetIndex, Condition[] Conditions, float MinProgress, float Over);

    internal sealed record StatePlan(string Name, int Number, AnimationClip? Clip, float Speed)
    {
        public List<Transition> Transitions { get; } = [];
    }

    internal sealed record LayerPlan(string Name)
    {
        public List<StatePlan> States { get; } = [];

        public List<Transition> TransitionsFromAnyState { get; } = [];
    }
}
