namespace Engine;

/// <summary>
/// Plays animation clips on its object and everything below it. Its controller decides which clip plays. Unknown names of states and
/// parameters are ignored.
/// </summary>
public sealed class Animator : Component
{
    private readonly List<AnimatedPart> parts = [];
    private readonly Dictionary<AnimationClip, BoundTrack[]> bindings = [];
    private AnimationLayer[] layers = [];
    private float[] values = [];

    public AnimationController? Controller
    {
        get;
        set
        {
            field = value;
            if (IsCreated) Begin();
        }
    }

    /// <summary>The playback speed of all clips, where 1 is normal. With 0, the animation is paused.</summary>
    public float Speed { get; set; } = 1;

    public IReadOnlyList<AnimationController.Parameter> Parameters => Controller?.Parameters ?? [];

    public void SetTrigger(string name) => Set(name, 1);

    public void ResetTrigger(string name) => Set(name, 0);

    public void ResetTriggers()
    {
        for (var i = 0; i < values.Length; i++)
            if (Parameters[i].Kind == ParameterKind.Trigger) values[i] = 0;
    }

    public void SetBool(string name, bool value) => Set(name, value ? 1 : 0);

    public void SetFloat(string name, float value) => Set(name, value);

    /// <summary>Switches to a state at once, without blending.</summary>
    /// <param name="share">Where the state's clip starts, from 0 to 1.</param>
    /// <returns>False if there is no such state.</returns>
    public bool Play(string state, int layer = 0, float share = 0) =>
        layer < layers.Length && Play(AnimationController.Hash($"{layers[layer].Plan.Name}.{state}"), layer, share);

    /// <inheritdoc cref="Play(string, int, float)"/>
    /// <param name="number">The number of the state, from <see cref="StateNumber"/>.</param>
    public bool Play(int number, int layer = 0, float share = 0)
    {
        if (layer >= layers.Length || layers[layer].Plan.States.Find(state => state.Number == number) is not { } state) return false;
        Enter(layers[layer], state, share, 0);
        return true;
    }

    public string StateName(int layer = 0) => layer < layers.Length ? layers[layer].State?.Name ?? "" : "";

    public int StateNumber(int layer = 0) => layer < layers.Length ? layers[layer].State?.Number ?? 0 : 0;

    /// <summary>Returns how often the state's clip has played, such as 2.5 in the middle of its third loop.</summary>
    public float StateShare(int layer = 0) => layer < layers.Length ? layers[layer].Share : 0;

    public AnimationClip? CurrentClip(int layer = 0) => layer < layers.Length ? layers[layer].State?.Clip : null;

    /// <summary>
    /// Returns the length of a clip in seconds, or 0 if there is no such clip. The name can be that of the clip or of its state.
    /// </summary>
    public float ClipLength(string name)
    {
        foreach (var layer in layers)
            foreach (var state in layer.Plan.States)
                if (state.Clip is { } clip && (state.Name == name || clip.Name == name)) return clip.Length;
        return 0;
    }

    /// <summary>Plays the animation for some time, and applies the new pose at once. With 0 seconds, it only applies the pose.</summary>
    public void Evaluate(float delta)
    {
        delta *= Speed;
        foreach (var layer in layers) Advance(layer, delta);
        if (!IsAlive) return;
        foreach (var layer in layers)
        {
            if (layer.State?.Clip is not { } clip) continue;
            foreach (ref readonly var track in Bind(clip).AsSpan()) track.Apply(layer.Time);
        }
        foreach (var part in parts) part.Apply(delta);
    }

    protected override void OnCreate() => Begin();

    protected override void OnEnable() => World.Animations.Add(this);

    protected override void OnDisable() => World.Animations.Remove(this);

    private void Set(string name, float value)
    {
        if (IndexOf(name) is >= 0 and var index) values[index] = value;
    }

    private int IndexOf(string name)
    {
        if (Controller is not { } controller) return -1;
        for (var i = 0; i < values.Length; i++)
            if (controller.Parameters[i].Name == name) return i;
        return -1;
    }

    private void Begin()
    {
        layers = Controller?.Layers.Select(plan => new AnimationLayer(plan)).ToArray() ?? [];
        values = Controller?.Parameters.Select(parameter => parameter.Start).ToArray() ?? [];
        bindings.Clear();
    }

    private void Advance(AnimationLayer layer, float delta)
    {
        // One long frame can span several loops and states of short clips. Go through each of them, so that no method call is skipped.
        for (var round = 0; round < 100; round++)
        {
            if (!FollowTransitions(layer))
            {
                if (layer.IsPassOver) layer.BeginPass();
                else if (round > 0) return;
            }
            if (layer.State is not { Clip: { } clip } state) return;
            delta = layer.Advance(delta);
            while (layer.NextCall < clip.Calls.Length && clip.Calls[layer.NextCall].Time <= layer.Time)
            {
                Call(clip.Calls[layer.NextCall++]);
                // The called method may have disabled this animator, or switched it to another state.
                if (!IsRunning || layer.State != state) return;
            }
            if (delta <= 0) return;
        }
    }

    private bool FollowTransitions(AnimationLayer layer)
    {
        if (layer.State is not { } state) return false;
        var go = Find(layer, layer.Plan.Always, state) ?? Find(layer, state.Transitions, state);
        if (go is null) return false;
        foreach (var condition in go.Conditions)
            if (Parameters[condition.Parameter].Kind == ParameterKind.Trigger) values[condition.Parameter] = 0;
        Enter(layer, layer.Plan.States[go.To], 0, go.Over);
        return true;
    }

    private void Enter(AnimationLayer layer, AnimationController.StatePlan state, float share, float over)
    {
        Fade(layer.State?.Clip, over);
        Fade(state.Clip, over);
        layer.Enter(state, share);
    }

    private void Fade(AnimationClip? clip, float over)
    {
        if (clip is null) return;
        foreach (var track in Bind(clip)) track.Part?.Fade(over);
    }

    private AnimationController.Transition? Find(
        AnimationLayer layer, List<AnimationController.Transition> transitions, AnimationController.StatePlan state)
    {
        foreach (var go in transitions)
        {
            if (go.After >= 0 && layer.Share < go.After) continue;
            var holds = true;
            foreach (var condition in go.Conditions) holds &= condition.Holds(values[condition.Parameter]);
            // Only a trigger may restart the state that is already playing. Other conditions would restart it in every frame.
            if (holds && (layer.Plan.States[go.To] != state || UsesTrigger(go))) return go;
        }
        return null;
    }

    private bool UsesTrigger(AnimationController.Transition go)
    {
        foreach (var condition in go.Conditions)
            if (Parameters[condition.Parameter].Kind == ParameterKind.Trigger) return true;
        return false;
    }

    /// <summary>Finds the objects and components that a clip changes, and remembers them for the next time.</summary>
    private BoundTrack[] Bind(AnimationClip clip)
    {
        if (bindings.TryGetValue(clip, out var bound)) return bound;
        return bindings[clip] = [.. clip.Tracks.Select(Bind)];
    }

    private BoundTrack Bind(AnimationClip.Track track)
    {
        if (track.FindTarget(Object) is not { } target) return default;
        if (track.Kind == TrackKind.Set)
        {
            var component = target.Components.FirstOrDefault(component => component.Type.Name == track.Component);
            return new BoundTrack(track, null, component, component is null ? null : Binding.Find(component.GetType(), track.Setter));
        }
        if (parts.Find(part => part.Target == target) is not { } found) parts.Add(found = new AnimatedPart(target));
        return new BoundTrack(track, found, null, null);
    }

    private void Call(AnimationClip.Call call)
    {
        if (call.FindTarget(Object)?.Components is not { } components) return;
        for (var i = 0; i < components.Count; i++)
        {
            if (Binding.Find(components[i].GetType(), call.Method) is not { } method) continue;
            try
            {
                method(components[i], call.Number);
            }
            catch (Exception failure)
            {
                World.Log.Exception(failure, this);
            }
            return;
        }
    }
}
