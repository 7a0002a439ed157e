namespace Client;

/// <summary>A notice that shows the effect of a played card in Bomb Cat for three seconds.</summary>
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
