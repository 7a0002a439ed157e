namespace Client;

/// <summary>A box that is open while the player waits for the answer to their invitation.</summary>
public sealed class WaittingInviteBox : UIPopWindow<Action>, IClearable
{
    private const string Waiting = "正在等待对方确认";

    public Text txtContent;

    private Action? cancelWaitting;
    private AnimatedDots dots;

    /// <summary>
    /// Other players' invitations may appear over this window. Otherwise, two players who invite each other would both wait in vain.
    /// </summary>
    public override bool AllowsQuestions => true;

    public static void ShowBox(Action? cancelWaitting) => UIManager.Instance.OpenPopWindow(UIDef.UIWaitBox, args: cancelWaitting);

    public static void CloseBox()
    {
        if (SingletonStatic<WaittingInviteBox>.Held is not null) SingletonStatic<WaittingInviteBox>.Clear();
    }

    protected override void OnOpened(Action? arg)
    {
        SingletonStatic<WaittingInviteBox>.SetInstance(this);
        cancelWaitting = arg;
        txtContent.Value = Waiting + ".";
        dots = AnimatedDots.StartingNow;
    }

    public void OnClickCancel()
    {
        cancelWaitting?.Invoke();
        CloseBox();
    }

    public bool HasCleared() => IsLeaving;

    public void Clear()
    {
        if (!HasCleared()) Close();
    }

    protected override void OnFrame() => dots.Step(txtContent, Waiting);

    protected override void OnDestroy()
    {
        if (SingletonStatic<WaittingInviteBox>.IsObj(this)) SingletonStatic<WaittingInviteBox>.Clear();
    }
}
