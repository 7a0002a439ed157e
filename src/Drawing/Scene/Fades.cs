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

    /// <summary>Letters that have made way come back when there is so much room around them, or they would flicker at the edge.</summary>
    private const float Margin = 12;

    private readonly Dictionary<(Component Thing, int Part), State> states = [];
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
    public float ShareOf(in CameraObstacles sight, Model model, int part = -1)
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

    /// <summary>How much is shown of letters in the world: none while something on the screen would lie over some of them.</summary>
    public float ShareOf(TextInWorld text, Camera camera)
    {
        if (text.World.Visuals.IsCovered is not { } isCovered) return 1;
        // What is written on the back of a board goes, and comes, with the board.
        if (text.Object.Parent?.Get<TextInWorld>() is { } front) return ShareOf(front, camera);
        var isKnown = states.ContainsKey((text, -1));
        var isHidden = text.SeenBy(camera) is { } seen && isCovered(seen.Middle, seen.Half + new Vector2(isKnown ? Margin : 0));
        return Fade((text, -1), isHidden);
    }

    private float OwnShareOf(in CameraObstacles sight, Model model, int part)
    {
        var parts = model.Mesh!.Parts;
        var isKnown = states.ContainsKey((model, part));
        var isInTheWay = sight.IsInTheWay(model, part < 0 ? parts : parts.AsSpan(part, 1), isKnown);
        return Fade((model, part), isInTheWay, isInTheWay && sight.HangsOn(model) ? Swing : 0);
    }

    private float Fade((Component, int) thing, bool isInTheWay, float away = 0)
    {
        var isKnown = states.TryGetValue(thing, out var state);
        if (!isInTheWay) return isKnown ? state.Shown : 1;
        // It came into the way since the last frame, which is long ago on a slow machine.
        var shown = isKnown ? state.Shown : isNew ? 0 : MathF.Max(0, 1 - step);
        states[thing] = new State(shown, away);
        return shown;
    }

    /// <param name="Away">For how long it stays away, in seconds; below 0 it comes back.</param>
    private readonly record struct State(float Shown, float Away);
}
