namespace Client;

/// <summary>Waits with the player for somebody's answer to an invitation.</summary>
public sealed class WaittingInviteBox : UIPopWindow<Action>, IClearable
{
    private const double DotTime = 0.8;

    public Text txtContent;

    private Action? cancelWaitting;
    private double lastTime;
    private int lastP = 1;

    public static void ShowBox(Action? cancelWaitting) => UIManager.Instance.OpenPopWindow(UIDef.UIWaitBox, args: cancelWaitting);

    public static void CloseBox()
    {
        if (SingletonStatic<WaittingInviteBox>.Held is not null) SingletonStatic<WaittingInviteBox>.Clear();
    }

    protected override void OnOpened(Action? arg)
    {
        SingletonStatic<WaittingInviteBox>.SetInstance(this);
        cancelWaitting = arg;
        txtContent.Value = "正在等待对方确认.";
        lastTime = World.Time.RealNow;
    }

    public void OnClickCancel()
    {
        cancelWaitting?.Invoke();
        CloseBox();
    }

    public bool HasCleared() => !IsAlive || m_IsClose;

    public void Clear()
    {
        if (!HasCleared()) Close();
    }

    protected override void OnFrame()
    {
        if (World.Time.RealNow - lastTime <= DotTime) return;
        lastTime = World.Time.RealNow;
        lastP = lastP % 3 + 1;
        txtContent.Value = "正在等待对方确认" + new string('.', lastP);
    }

    protected override void OnDestroy()
    {
        if (SingletonStatic<WaittingInviteBox>.IsObj(this)) SingletonStatic<WaittingInviteBox>.Clear();
    }
}
