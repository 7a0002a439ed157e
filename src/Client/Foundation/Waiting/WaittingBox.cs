/*
 * Keeps a waiting message with moving dots on the screen until other code calls CloseBox or the
 * time limit passes. OnOpened registers the box as the singleton instance, through which the
 * static CloseBox reaches it. Times are measured with RealNow from the moment of opening.
 */
namespace Client;

/// <summary>A window that asks the player to wait. It can have a time limit.</summary>
public sealed class WaittingBox : UIPopWindow<WaittingBox.Arg>, IClearable
{
    public Text txtContent;
    public SceneObject indicatorImgTrans;
    public float rotateSpeed = 200;

    private AnimatedDots dots;
    private double beginTime;
    private string str = "";
    private float timeout;
    private Action? timeoutCall;

    public static void ShowBox(string text, float timeout = 0, Action? timeoutCall = null) =>
        UIManager.Instance.OpenPopWindow(
            UIDef.UIWaittingBox, null, new Arg { baseStr = text, timeout = timeout, timeoutCall = timeoutCall });

    public static void CloseBox() => SingletonStatic<WaittingBox>.Clear();

    public void OnClose()
    {
        // Only the registered box may clear the singleton, or an older box would close the one
        // that took its place.
        if (SingletonStatic<WaittingBox>.IsObj(this)) CloseBox();
    }

    protected override void OnOpened(Arg? arg)
    {
        SingletonStatic<WaittingBox>.SetInstance(this);
        var data = arg!;
        // One dot counts as shown already, so the plain text stays for 0.8 seconds and then gets
        // two dots, three, one and so on.
        dots = AnimatedDots.StartingNow;
        beginTime = World.Time.RealNow;
        str = data.baseStr;
        timeout = data.timeout;
        timeoutCall = data.timeoutCall;
        txtContent.Value = str;
    }

    public bool HasCleared() => IsLeaving;

    /// <summary>Closes the box at once instead of in its next update, because a box behind another window isn't updated.</summary>
    public void Clear()
    {
        if (!HasCleared()) Close();
    }

    protected override void OnFrame()
    {
        // A timeout of 0, the default, means no limit. Otherwise the callback runs before the box
        // closes, and m_IsClose keeps it from running again afterwards.
        if (!m_IsClose && timeout > 0 && World.Time.RealNow - beginTime > timeout)
        {
            timeoutCall?.Invoke();
            OnClose();
        }
        dots.Step(txtContent, str);
        indicatorImgTrans.Spin(-rotateSpeed);
    }

    public sealed class Arg
    {
        public float timeout;
        public string baseStr = "";
        public Action? timeoutCall;
    }
}
