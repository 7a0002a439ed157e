namespace Client;

/// <summary>Bars that show how quickly the server responds.</summary>
public sealed class UINetState : Component
{
    private static readonly int[] PingLimits = [1000, 300, 80];

    public Image[] StateImgs;

    /// <summary>The colour of the bars at each level, from bad to good.</summary>
    public Color[] Colors;

    private float timer;

    protected override void OnStart() => Show();

    protected override void OnFrame()
    {
        timer += World.Time.Delta;
        if (timer <= 1) return;
        timer -= 1;
        Show();
    }

    private void Show()
    {
        var ping = HeartBeatManager.CheckNull() ? 0
            : GameService.Instance.ConnectOk ? HeartBeatManager.Instance.PingValue
            : float.PositiveInfinity;
        var level = 0;
        foreach (var limit in PingLimits)
            if (ping <= limit) level++;
        for (var i = 0; i < StateImgs.Length; i++)
        {
            StateImgs[i].Object.IsActive = i <= level;
            StateImgs[i].Color = Colors[level];
        }
    }
}
