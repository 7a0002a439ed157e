namespace Client;

/// <summary>A part of the reckoning that appears bit by bit, in real time, and then lets the next one begin.</summary>
public abstract class UITankSettleStep : Component
{
    private Action? endCallBack;
    private double beginTime;
    private bool pass;

    /// <summary>It has appeared whole.</summary>
    [NotASetting]
    public bool showing { get; private set; }

    /// <summary>How long it takes to appear, in seconds.</summary>
    private protected abstract float Length { get; }

    /// <summary>Seconds that it is looked at before the next one begins.</summary>
    private protected virtual float Pause => 0;

    private protected void Begin(Action end)
    {
        Object.IsActive = true;
        (endCallBack, beginTime) = (end, World.Time.RealNow);
        Draw(0);
    }

    /// <summary>Shows how it looks so many seconds after its beginning.</summary>
    private protected abstract void Draw(float seconds);

    private protected static void Fade(float alpha, params ReadOnlySpan<Component> parts)
    {
        foreach (var part in parts)
        {
            if (part is Image image) image.Color = image.Color with { A = Math.Clamp(alpha, 0, 1) };
            if (part is Text text) text.Color = text.Color with { A = Math.Clamp(alpha, 0, 1) };
        }
    }

    protected override void OnStart() => EventDispatcher.Instance.AddListener(EventType.TankBattleSettlePass, OnPass);

    protected override void OnFrame()
    {
        if (endCallBack is not { } end) return;
        var now = World.Time.RealNow;
        if (!showing)
        {
            var passed = (float)(now - beginTime);
            showing = pass || passed >= Length;
            Draw(showing ? Length : passed);
            if (!showing) return;
            beginTime = now;
        }
        if (now - beginTime < Pause) return;
        endCallBack = null;
        end();
    }

    private void OnPass() => pass |= endCallBack is not null;
}
