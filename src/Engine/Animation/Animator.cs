namespace Engine;

/// <summary>Plays animation clips on its object and all objects below it. The controller decides which clip plays.</summary>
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

    /// <summary>The playback speed of all clips, where 1 is normal and 0 pauses the animation.</summary>
    public float Speed { get; set; } = 1;

    public IReadOnlyList<AnimationController.Parameter> Parameters => Controller?.Parameters ?? [];

    public void SetTrigger(string name) => SetParameter(name, 1);

    public void ResetTrigger(string name) => SetParameter(name, 0);

    public void ResetTriggers()
    {
        for (var i = 0; i < values.Length; i++)
            if (Parameters[i].Kind == ParameterKind.Trigger) values[i] = 0;
    }

    public void SetBool(string name, bool value) => SetParameter(name, value ? 1 : 0);

    public void SetFloat(string name, float value) => SetParameter(name, value);

    /// <summary>Switches to a state immediately, without blending. Returns false if there is no such state.</summary>
    /// <param name="startProgress">Where to start in the state's clip, from 0 to 1.</param>
    public bool Play(string state, int layer = 0, float startProgress = 0) =>
        layer < layers.Length && Play(AnimationController.HashStatePath($"{layers[layer].Plan.Name}.{state}"), layer, startProgress);

    /// <summary>Switches to a state immediately, without blending. Returns false if there is no such state.</summary>
    /// <param name="number">The number of the state, from <see cref="GetStateNumber"/>.</param>
    /// <param name="startProgress">Where to start in the state's clip, from 0 to 1.</param>
    public bool Play(int number, int layer = 0, float startProgress = 0)
    {
        if (layer >= layers.Length || layers[layer].Plan.States.Find(state => state.Number == number) is not { } state) return false;
        EnterState(layers[layer], state, startProgress, 0);
        return true;
    }

    public string GetStateName(int layer = 0) => layer < layers.Length ? layers[layer].State?.Name ?? "" : "";

    public int GetStateNumber(int layer = 0) => layer < layers.Length ? layers[layer].State?.Number ?? 0 : 0;

    /// <summary>Returns how many times the state's clip has played, such as 2.5 in the middle of its third loop.</summary>
    public float GetStateProgress(int layer = 0) => layer < layers.Length ? layers[layer].Progress : 0;

    public AnimationClip? GetCurrentClip(int layer = 0) => layer < layers.Length ? layers[layer].State?.Clip : null;

    /// <summary>Returns the length of a clip in seconds, or 0 if there is no such clip.</summary>
    /// <param name="name">The name of the clip or of its state.</param>
    public float GetClipLength(string name)
    {
        foreach (var layer in layers)
            foreach (var state in layer.Plan.States)
                if (state.Clip is { } clip && (state.Name == name || clip.Name == name)) return clip.Length;
        return 0;
    }

    /// <summary>
    /// Advances the animation, and shows the new pose. Pass 0 to show a new state immediately, without waiting for the next frame.
    /// </summary>
    public void AdvanceAndApplyPose(float deltaSeconds)
    {
        deltaSeconds *= Speed;
        foreach (var layer in layers) AdvanceLayer(layer, deltaSeconds);
        if (!IsAlive) return;
        foreach (var layer in layers)
        {
            if (layer.State?.Clip is not { } clip) continue;
            foreach (ref readonly var track in BindTargets(clip).AsSpan()) track.ApplyValueAt(layer.Time);
        }
        foreach (var part in parts) part.ApplyPose(deltaSeconds);
    }

    protected override void OnCreate() => Begin();

    protected override void OnEnable() => World.Animations.Add(this);

    protected override void OnDisable() => World.Animations.Remove(this);

    private void SetParameter(string name, float value)
    {
        if (FindParameterIndex(name) is >= 0 and var index) values[index] = value;
    }

    private int FindParameterIndex(string name)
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

    private void AdvanceLayer(AnimationLayer layer, float deltaSeconds)
    {
        // A long frame can span several short clips. Play them one by one, so that no method call is skipped.
        for (var round = 0; round < 100; round++)
        {
            if (!TryStartTransition(layer))
            {
                if (layer.IsLoopOver) layer.StartNextLoop();
                else if (round > 0) return;
            }
            if (layer.State is not { Clip: { } clip } state) return;
            deltaSeconds = layer.AdvanceAndGetUnusedTime(deltaSeconds);
            while (layer.NextCallIndex < clip.Calls.Length && clip.Calls[layer.NextCallIndex].Time <= layer.Time)
            {
                CallMethod(clip.Calls[layer.NextCallIndex++]);
                // The called method may have disabled this animator, or switched it to another state.
                if (!IsRunning || layer.State != state) return;
            }
            if (deltaSeconds <= 0) return;
        }
    }

    private bool TryStartTransition(AnimationLayer layer)
    {
        if (layer.State is not { } state) return false;
        var transition = FindTransition(layer, layer.Plan.TransitionsFromAnyState, state)
            ?? FindTransition(layer, state.Transitions, state);
        if (transition is null) return false;
        foreach (var condition in transition.Conditions)
            if (Parameters[condition.ParameterIndex].Kind == ParameterKind.Trigger) values[condition.ParameterIndex] = 0;
        EnterState(layer, layer.Plan.States[transition.TargetIndex], 0, transition.Over);
        return true;
    }

    private void EnterState(AnimationLayer layer, AnimationController.StatePlan state, float startProgress, float blendDuration)
    {
        StartBlend(layer.State?.Clip, blendDuration);
        StartBlend(state.Clip, blendDuration);
        layer.EnterState(state, startProgress);
    }

    private void StartBlend(AnimationClip? clip, float duration)
    {
        if (clip is null) return;
        foreach (var track in BindTargets(clip)) track.Part?.StartBlend(duration);
    }

    private AnimationController.Transition? FindTransition(
        AnimationLayer layer, List<AnimationController.Transition> transitions, AnimationController.StatePlan state)
    {
        foreach (var transition in transitions)
        {
            if (transition.MinProgress >= 0 && layer.Progress < transition.MinProgress) continue;
            var holds = true;
            foreach (var condition in transition.Conditions) holds &= condition.IsMetBy(values[condition.ParameterIndex]);
            // Only a trigger may restart the state that is already playing. Any other condition would restart it every frame.
            if (holds && (layer.Plan.States[transition.TargetIndex] != state || UsesTrigger(transition))) return transition;
        }
        return null;
    }

    private bool UsesTrigger(AnimationController.Transition transition)
    {
        foreach (var condition in transition.Conditions)
            if (Parameters[condition.ParameterIndex].Kind == ParameterKind.Trigger) return true;
        return false;
    }

    /// <summary>Finds the objects and components that a clip changes. The result is cached.</summary>
    private BoundTrack[] BindTargets(AnimationClip clip)
    {
        if (bindings.TryGetValue(clip, out var bound)) return bound;
        return bindings[clip] = [.. clip.Tracks.Select(BindTargets)];
    }

    private BoundTrack BindTargets(AnimationClip.Track track)
    {
        if (track.FindTarget(Object) is not { } target) return default;
        if (track.Kind == TrackKind.Set)
        {
            var component = target.Components.FirstOrDefault(component => component.Type.Name == track.Component);
            return new BoundTrack(track, null, component, component is null ? null : Binding.FindMethod(component.GetType(), track.Setter));
        }
        if (parts.Find(part => part.Target == target) is not { } found) parts.Add(found = new AnimatedPart(target));
        return new BoundTrack(track, found, null, null);
    }

    private void CallMethod(AnimationClip.Call call)
    {
        if (call.FindTarget(Object)?.Components is not { } components) return;
        for (var i = 0; i < components.Count; i++)
        {
            if (Binding.FindMethod(components[i].GetType(), call.Method) is not { } method) continue;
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
