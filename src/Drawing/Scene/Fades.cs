using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>What has made way before one camera, and how far: it fades away, and comes back, within a moment.</summary>
internal sealed class Fades
{
    private const float Duration = 0.25f;

    /// <summary>The frame of a swing comes before its rider again and again: it stays away for longer than one swing takes.</summary>
    private const float Swing = 4;

    // Whoever is taken elsewhere sees everything there as it has to be.
    private const float Jump = 3;

    private readonly Dictionary<(Model Model, int Part), State> states = [];
    private Vector3 lastEye;
    private int lastFrame = -9;
    private bool isNew;
    private float step;

    /// <summary>Begins a frame.</summary>
    public void Run(GameClock time, Vector3 eye)
    {
        if (time.Frame == lastFrame) return;
        isNew = time.Frame > lastFrame + 1 || Vector3.Distance(eye, lastEye) > Jump;
        (lastFrame, lastEye) = (time.Frame, eye);
        step = time.Delta / Duration;
        if (isNew) states.Clear();
        foreach (var (key, state) in states)
        {
            var shown = Math.Clamp(state.Away >= 0 ? 0 : 1, state.Shown - step, state.Shown + step);
            if (shown >= 1) states.Remove(key);
            else states[key] = new State(shown, state.Away - time.Delta);
        }
    }

    /// <summary>How much is shown of a thing, or of one part. What hangs on something that has made way would float in the air.</summary>
    public float ShareOf(in Sight sight, Model model, int part = -1)
    {
        var own = OwnShareOf(sight, model, part);
        return model.Object.Parent is { } thing ? MathF.Min(own, ShareOf(thing)) : own;
    }

    /// <summary>How much is shown of what is written on a thing, or hangs on it.</summary>
    public float ShareOf(SceneObject thing)
    {
        var share = 1f;
        if (states.Count == 0) return share;
        for (var at = thing; at is not null; at = at.Parent)
            if (at.Get<Model>() is { } model && states.TryGetValue((model, -1), out var state)) share = MathF.Min(share, state.Shown);
        return share;
    }

    private float OwnShareOf(in Sight sight, Model model, int part)
    {
        var parts = model.Mesh!.Parts;
        var isKnown = states.TryGetValue((model, part), out var state);
        var isInTheWay = sight.IsInTheWay(model, part < 0 ? parts : parts.AsSpan(part, 1), isKnown);
        if (!isInTheWay) return isKnown ? state.Shown : 1;
        // It came into the way since the last frame, which is long ago on a slow machine.
        var shown = isKnown ? state.Shown : isNew ? 0 : MathF.Max(0, 1 - step);
        states[(model, part)] = new State(shown, sight.HangsOn(model) ? Swing : 0);
        return shown;
    }

    /// <param name="Away">For how long it stays away, in seconds; below 0 it comes back.</param>
    private readonly record struct State(float Shown, float Away);
}
