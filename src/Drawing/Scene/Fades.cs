using System.Numerics;
using Engine;

namespace Drawing;

/// <summary>Fades out objects that block a camera's view, and text that the UI would cover. Both reappear later.</summary>
internal sealed class Fades
{
    private const float Duration = 0.25f;

    /// <summary>How long a swing's frame stays hidden, in seconds. Otherwise, it would flicker as the swing moves back and forth.</summary>
    private const float Swing = 4;

    // If the camera moves farther than this in one frame, objects that block its view disappear at once instead of fading out.
    private const float Jump = 3;

    /// <summary>How far the UI must be from hidden text before the text reappears. Otherwise, the text could flicker.</summary>
    private const float ReappearDistance = 12;

    private readonly Dictionary<(Component Thing, int Part), State> states = [];
    private Vector3 lastEye;
    private int lastFrame = -9;
    private bool isNew;
    private float step;

    /// <summary>Updates all objects that are fading, once per frame.</summary>
    public void Run(GameClock clock, Vector3 cameraPosition)
    {
        if (clock.Frame == lastFrame) return;
        isNew = clock.Frame > lastFrame + 1 || Vector3.Distance(cameraPosition, lastEye) > Jump;
        (lastFrame, lastEye) = (clock.Frame, cameraPosition);
        step = clock.Delta / Duration;
        if (isNew) states.Clear();
        foreach (var (key, state) in states)
        {
            var shown = Math.Clamp(state.Away >= 0 ? 0 : 1, state.Shown - step, state.Shown + step);
            if (shown >= 1) states.Remove(key);
            else states[key] = new State(shown, state.Away - clock.Delta);
        }
    }

    /// <summary>
    /// Returns how visible an object or one of its parts is, from 0 to 1. An object fades together with the object that it's attached to.
    /// </summary>
    public float GetVisibility(in CameraObstacles sight, Model model, int part = -1)
    {
        var own = GetOwnVisibility(sight, model, part);
        return model.Object.Parent is { } thing ? MathF.Min(own, GetVisibility(thing)) : own;
    }

    /// <summary>Returns how visible the text and pictures on an object are, from 0 to 1.</summary>
    public float GetVisibility(SceneObject thing)
    {
        var share = 1f;
        if (states.Count == 0) return share;
        for (var at = thing; at is not null; at = at.Parent)
            if (at.Get<Model>() is { } model && states.TryGetValue((model, -1), out var state)) share = MathF.Min(share, state.Shown);
        return share;
    }

    /// <summary>Returns how visible text in the world is, from 0 to 1. It fades out while the UI would cover it.</summary>
    public float GetVisibility(TextInWorld text, Camera camera)
    {
        if (text.World.Visuals.IsCovered is not { } isCovered) return 1;
        // The text on the back of a sign fades together with the text on the front.
        if (text.Object.Parent?.Get<TextInWorld>() is { } front) return GetVisibility(front, camera);
        var isKnown = states.ContainsKey((text, -1));
        var isHidden = text.GetScreenArea(camera) is { } seen
            && isCovered(seen.Middle, seen.Half + new Vector2(isKnown ? ReappearDistance : 0));
        return UpdateVisibility((text, -1), isHidden);
    }

    private float GetOwnVisibility(in CameraObstacles obstacles, Model model, int part)
    {
        var parts = model.Mesh!.Parts;
        var isKnown = states.ContainsKey((model, part));
        var isInTheWay = obstacles.IsObstacle(model, part < 0 ? parts : parts.AsSpan(part, 1), isKnown);
        return UpdateVisibility((model, part), isInTheWay, isInTheWay && obstacles.HoldsRideOfSubject(model) ? Swing : 0);
    }

    private float UpdateVisibility((Component, int) key, bool isInTheWay, float hiddenSeconds = 0)
    {
        var isKnown = states.TryGetValue(key, out var state);
        if (!isInTheWay) return isKnown ? state.Shown : 1;
        // Begin to fade out in this frame. After a jump of the camera, hide the object at once.
        var shown = isKnown ? state.Shown : isNew ? 0 : MathF.Max(0, 1 - step);
        states[key] = new State(shown, hiddenSeconds);
        return shown;
    }

    /// <param name="Away">How long the object stays hidden, in seconds. Below 0, it fades in again.</param>
    private readonly record struct State(float Shown, float Away);
}
