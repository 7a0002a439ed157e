namespace Client;

/// <summary>Base class for the parts of the result window that appear one after the other.</summary>
public abstract class UITankSettleStep : Component
{
    private Action? endCallBack;
    private double beginTime;
    private bool pass;

    /// <summary>Whether this part has appeared completely.</summary>
    [NotASetting]
    public bool showing { get; private set; }

    /// <summary>How long this part takes to appear, in seconds.</summary>
    private protected abstract float Length { get; }

    /// <summary>How long this part is shown before the next one appears, in seconds.</summary>
    private protected virtual float Pause => 0;

    private protected void Begin(Action onFinished)
    {
        Object.IsActive = true;
        (endCallBack, beginTime) = (onFinished, World.Time.RealNow);
        Draw(0);
    }

    /// <summary>Draws one frame of the animation with which this part appears.</summary>
    private protected abstract void Draw(float elapsedSeconds);

    private protected static void SetOpacity(float opacity, params ReadOnlySpan<Component> parts)
    {
        foreach (var part in parts)
        {
            if (part is Image image) image.Color = image.Color with { A = Math.Clamp(opacity, 0, 1) };
            if (part is Text text) text.Color = text.Color with { A = Math.Clamp(opacity, 0, 1) };
        }
    }

    protected override void OnStart() => EventDispatcher.Instance.AddListener(EventType.TankBattleSettlePass, SkipAnimation);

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

    private void SkipAnimation() => pass |= endCallBack is not null;
}
