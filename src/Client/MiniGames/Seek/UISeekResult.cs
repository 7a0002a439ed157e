namespace Client;

/// <summary>
/// Base class for the windows that show the result of a level. Players who don't choose to go on within 20 seconds leave the game.
/// </summary>
public abstract class UISeekResult : UIPopWindow
{
    private const float ChoiceTime = 20;

    public Text countDown;
    public SceneObject _againBtnObj;

    private double m_StartTime;
    private bool m_IsSend;

    private protected abstract string Sound { get; }

    private static SubGameFindSomething? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameFindSomething>();

    private static bool IsSelfPlaying => Game?.IsSelfPlaying() == true;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        m_StartTime = World.Time.Now + ChoiceTime;
        SoundManager.Instance.PlayEffectMusic(Sound);
        _againBtnObj.IsActive = IsSelfPlaying && !MainUISeek.IsRanked;
    }

    public void OnClickNext()
    {
        if (!IsSelfPlaying) return;
        GameService.Instance.OnCSFindSomethingNext(true);
        Close();
    }

    public void OnClickReback()
    {
        Close();
        // Spectators stay, because they can watch the next level.
        if (IsSelfPlaying) SubGameFindSomething.Exit();
    }

    protected override void OnFrame()
    {
        var left = m_StartTime - World.Time.Now;
        countDown.Value = $"{Math.Max((int)Math.Ceiling(left), 0)}秒后{(IsSelfPlaying ? "返回" : "关闭")}";
        if (left > 0) return;
        if (!m_IsSend)
        {
            m_IsSend = true;
            OnClickReback();
        }
        Close();
    }
}
