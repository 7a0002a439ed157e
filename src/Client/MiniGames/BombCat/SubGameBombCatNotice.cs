namespace Client;

/// <summary>Shows for a moment what a card does, and goes.</summary>
public abstract class SubGameBombCatNotice : UISubPopWindow
{
    private const float _ShowTime = 3;

    private protected double StartTime { get; private set; }

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        StartTime = World.Time.Now;
    }

    protected override void OnFrame()
    {
        if (!m_IsClose && World.Time.Now - StartTime > _ShowTime) Close();
    }
}
