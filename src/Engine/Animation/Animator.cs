using System.Numerics;

namespace Engine;

/// <summary>
/// Plays clips on its object and what is below it, as its controller tells. Parameters and states go by name; names that
/// the controller lacks do nothing.
/// </summary>
public sealed class Animator : Component
{
    private readonly List<Part> parts = [];
    private readonly Dictionary<AnimationClip, int[]> bindings = [];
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

    /// <summary>How fast clips play; 0 holds the pose.</summary>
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

    public float GetFloat(string name) => IndexOf(name) is >= 0 and var index ? values[index] : 0;

    public bool GetBool(string name) => GetFloat(name) != 0;

    /// <summary>Goes to a state at once.</summary>
    /// <param name="share">Where its clip begins, 0 to 1.</param>
    public bool Play(string state, int layer = 0, float share = 0) =>
        layer < layers.Length && Play(AnimationController.Hash($"{layers[layer].Plan.Name}.{state}"), layer, share);

    /// <inheritdoc cref="Play(string, int, float)"/>
    /// <param name="number">The state's number, as <see cref="StateNumber"/> gives it.</param>
    public bool Play(int number, int layer = 0, float share = 0) => layer < layers.Length && layers[layer].Enter(number, share, 0);

    public bool HasState(string state, int layer = 0) => layer < layers.Length && layers[layer].Plan.States.Exists(known => known.Name == state);

    public string StateName(int layer = 0) => layer < layers.Length ? layers[layer].State?.Name ?? "" : "";

    public int StateNumber(int layer = 0) => layer < layers.Length ? layers[layer].State?.Number ?? 0 : 0;

    /// <summary>How often the state's clip has played, with the share of the running pass.</summary>
    public float StateShare(int layer = 0) => layer < layers.Length ? layers[layer].Share : 0;

    public AnimationClip? CurrentClip(int layer = 0) => layer < layers.Length ? layers[layer].State?.Clip : null;

    /// <summary>The length of a state's clip, by the state's or the clip's name; 0 when there is none.</summary>
    public float ClipLength(string name)
    {
        foreach (var layer in layers)
            foreach (var state in layer.Plan.States)
                if (state.Clip is { } clip && (state.Name == name || clip.Name == name)) return clip.Length;
        return 0;
    }

    /// <summary>Lets time pass and takes the pose inside this call. With no time it only takes the pose.</summary>
    public void Evaluate(float delta)
    {
        delta *= Speed;
        for (var i = 0; i < layers.Length; i++) Advance(layers[i], delta);
        if (IsAlive) Pose();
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
        FollowTransitions(layer);
        layer.FadeLeft -= delta;
        // A long frame may hold several passes of a short clip: each one's events are told.
        for (var guard = 0; guard < 100; guard++)
        {
            var state = layer.State;
            if (state?.Clip is not { } clip) return;
            delta = layer.Advance(delta * (guard == 0 ? state.Speed : 1));
            while (layer.NextCall < clip.Calls.Length && clip.Calls[layer.NextCall].Time <= layer.Time)
            {
                Call(clip.Calls[layer.NextCall++]);
                // The event may have ended this animator, or sent it to another state.
                if (!IsRunning || layer.State != state) return;
            }
            if (!clip.Loops || layer.Time < clip.Length) return;
            layer.BeginPass();
            if (delta <= 0) return;
        }
    }

    private void FollowTransitions(AnimationLayer layer)
    {
        if (layer.State is not { } state) return;
        var go = Find(layer, layer.Plan.Always, state) ?? Find(layer, state.Transitions, state);
        if (go is null) return;
        foreach (var condition in go.Conditions)
            if (Parameters[condition.Parameter].Kind == ParameterKind.Trigger) values[condition.Parameter] = 0;
        if (go.Over > 0)
            foreach (var part in parts) part.KeepPose();
        layer.Enter(layer.Plan.States[go.To], 0, go.Over);
    }

    private AnimationController.Transition? Find(AnimationLayer layer, List<AnimationController.Transition> transitions, AnimationController.StatePlan state)
    {
        foreach (var go in transitions)
        {
            if (go.After >= 0 && layer.Share < go.After) continue;
            var holds = true;
            foreach (var condition in go.Conditions) holds &= condition.Holds(values[condition.Parameter]);
            // From any state to the state it is in: only a trigger may start it anew.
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

    private void Pose()
    {
        foreach (var part in parts) part.Reset();
        foreach (var layer in layers)
        {
            if (layer.State?.Clip is not { } clip) continue;
            var bound = Bind(clip);
            for (var i = 0; i < bound.Length; i++)
                if (bound[i] >= 0) parts[bound[i]].Take(clip.Tracks[i].Kind, clip.Tracks[i].At(layer.Time));
        }
        var fade = layers.Length > 0 && layers[0].FadeLeft > 0 ? layers[0].FadeLeft / layers[0].FadeLength : 0;
        foreach (var part in parts) part.Apply(fade);
    }

    /// <summary>Finds what a clip's tracks move, once for each clip.</summary>
    private int[] Bind(AnimationClip clip)
    {
        if (bindings.TryGetValue(clip, out var bound)) return bound;
        bound = new int[clip.Tracks.Length];
        for (var i = 0; i < bound.Length; i++)
        {
            var path = clip.Tracks[i].Path;
            var target = path.Length == 0 ? Object : Object.Find(path) ?? Object.FindBelow(path);
            bound[i] = target is null ? -1 : parts.FindIndex(part => part.Target == target);
            if (target is null || bound[i] >= 0) continue;
            parts.Add(new Part(target));
            bound[i] = parts.Count - 1;
        }
        return bindings[clip] = bound;
    }

    private void Call(AnimationClip.Call call)
    {
        for (var i = 0; i < Object.Components.Count; i++)
        {
            if (Binding.Find(Object.Components[i].GetType(), call.Method) is not { } method) continue;
            try
            {
                method(Object.Components[i], call.Number);
            }
            catch (Exception failure)
            {
                World.Log.Exception(failure, this);
            }
            return;
        }
    }

    /// <summary>One object that clips change: how it is at rest, and what the frame makes of it.</summary>
    private sealed class Part(SceneObject target)
    {
        private readonly Vector3 restPlace = target.Transform.LocalPosition;
        private readonly Quaternion restTurn = target.Transform.LocalRotation;
        private readonly Vector3 restScale = target.Transform.LocalScale;
        private Vector3 move;
        private Vector3 scale;
        private Quaternion turn;
        private (Vector3 Move, Quaternion Turn, Vector3 Scale) kept;
        private (Vector3 Move, Quaternion Turn, Vector3 Scale) shown = (Vector3.Zero, Quaternion.Identity, Vector3.One);
        private int used;

        public SceneObject Target => target;

        public void Reset()
        {
            move = default;
            scale = Vector3.One;
            turn = Quaternion.Identity;
        }

        public void KeepPose() => kept = shown;

        public void Take(TrackKind kind, Vector4 value)
        {
            used |= 1 << (int)kind;
            switch (kind)
            {
                case TrackKind.Move: move = new Vector3(value.X, value.Y, value.Z); break;
                case TrackKind.Turn: turn = new Quaternion(value.X, value.Y, value.Z, value.W); break;
                case TrackKind.Scale: scale = new Vector3(value.X, value.Y, value.Z); break;
                case TrackKind.Show: target.IsActive = value.X >= 0.5f; break;
                case TrackKind.Alpha: (target.Get<AlphaGroup>() ?? target.Add<AlphaGroup>()).Alpha = value.X; break;
                case TrackKind.Fill when target.Get<Image>() is { } image: image.Fill = value.X; break;
                case TrackKind.Color when target.Get<Model>() is { } model: model.Color = new Color(value.X, value.Y, value.Z, value.W); break;
                case TrackKind.Color when target.Get<UIVisual>() is { } visual: visual.Color = new Color(value.X, value.Y, value.Z, value.W); break;
            }
        }

        /// <param name="fade">How much of the pose before the last transition is left.</param>
        public void Apply(float fade)
        {
            if (!target.IsAlive) return;
            if (fade > 0)
            {
                move = Vector3.Lerp(move, kept.Move, fade);
                turn = Quaternion.Lerp(turn, kept.Turn, fade);
                scale = Vector3.Lerp(scale, kept.Scale, fade);
            }
            shown = (move, turn, scale);
            var transform = target.Transform;
            // What no clip has ever moved is left to others.
            if ((used & 1 << (int)TrackKind.Move) != 0)
            {
                // A rectangle's own place is the layout's to decide.
                if (target.Get<UIRect>() is { } rect) rect.Shift = new Vector2(move.X, move.Y);
                else transform.LocalPosition = restPlace + move;
            }
            if ((used & 1 << (int)TrackKind.Turn) != 0) transform.LocalRotation = restTurn * turn;
            if ((used & 1 << (int)TrackKind.Scale) != 0) transform.LocalScale = restScale * scale;
        }
    }
}
