/*
 * Plays a looping sprite animation until a timer closes the window and runs the caller's
 * CloseAction. OnOpened stores the action, OnStart starts the timer, and OnFrame advances the
 * sprites.
 */
namespace Client;

/// <summary>Shows a lucky bag that the player has received. The bag shakes for a moment, and then the gift appears.</summary>
public sealed class UIParkourBoxGet : UIPopWindow<UIParkourBoxGet.UIParkourBoxGetData>
{
    private const int ShowTime = 3000;
    private const double PictureTime = 0.02;

    public Sprite[] m_SpriteArray;
    public Image m_ShowImage;

    private Action? m_CloseAction;
    private int m_RecordIndex;
    private double m_RecordStartTime = -1;

    protected override void OnOpened(UIParkourBoxGetData? arg)
    {
        m_CloseAction = arg?.CloseAction;
    }

    /// <summary>
    /// The action runs even if the window was closed earlier, so the caller can rely on it for the
    /// next step.
    /// </summary>
    protected override void OnStart() => TimerScheduler.Instance.DelayCall(ShowTime, () =>
    {
        if (IsAlive) Close();
        m_CloseAction?.Invoke();
    });

    protected override void OnFrame()
    {
        // A negative start time means that no frame has run yet.
        if (m_RecordStartTime < 0) m_RecordStartTime = World.Time.RealNow;
        if (World.Time.RealNow - m_RecordStartTime <= PictureTime) return;
        m_RecordStartTime = World.Time.RealNow;
        // Wraps around at the end: with 4 sprites, index 3 is followed by 0. The array must not be
        // empty, because the remainder would divide by zero.
        m_RecordIndex = (m_RecordIndex + 1) % m_SpriteArray.Length;
        m_ShowImage.Sprite = m_SpriteArray[m_RecordIndex];
    }

    public sealed record UIParkourBoxGetData(Action CloseAction);
}
