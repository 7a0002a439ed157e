/*
 * Counts down to a fixed end time on the server's clock while the player waits for an answer.
 * OnOpened registers the box as the singleton instance and fills in both texts, and OnFrame keeps
 * them current. Reaching zero doesn't close the box: that takes the cancel button or a call to
 * CloseBox.
 */
namespace Client;

/// <summary>Shows how many seconds another player still has to reply to an invitation.</summary>
public sealed class WaittingBoxWithCountdown : UIPopWindow<WaittingBoxWithCountdown.Arg>, IClearable
{
    private const string Waiting = "正在等待对方确认";

    public Text txtContent;
    public Button? cancelBtn;
    public Text countdownText;

    private AnimatedDots dots;
    private int lastDiff;
    private Arg _arg;

    /// <summary>Let other players' invitations appear. Otherwise, two players who invite each other would both wait in vain.</summary>
    public override bool AllowsQuestions => true;

    public static void ShowBox(Action? cancelWaitting, long endTime) =>
        UIManager.Instance.OpenPopWindow(
            UIDef.UIWaittingBoxCountdown, null, new Arg { CancelWaitting = cancelWaitting, EndTime = endTime });

    public static void CloseBox() => SingletonStatic<WaittingBoxWithCountdown>.Clear();

    protected override void OnOpened(Arg? arg)
    {
        SingletonStatic<WaittingBoxWithCountdown>.SetInstance(this);
        _arg = arg!;
        dots = AnimatedDots.StartingNow;
        // The dots start with one counted as shown, so the text must already contain it; the next
        // step, after 0.8 seconds, shows two.
        txtContent.Value = Waiting + ".";
        lastDiff = Left;
        countdownText.Value = lastDiff.ToString();
    }

    public void OnBtnClick()
    {
        // A click while the box is closing must not run the cancel action a second time.
        if (m_IsClose) return;
        _arg.CancelWaitting?.Invoke();
        CloseBox();
    }

    public bool HasCleared() => IsLeaving;

    public void Clear()
    {
        if (!HasCleared()) Close();
    }

    protected override void OnFrame()
    {
        dots.Step(txtContent, Waiting);
        var left = Left;
        // The text is written only when the whole second changes. Once the end time is a full
        // second past, the value is negative and the last number stays.
        if (left < 0 || left == lastDiff) return;
        lastDiff = left;
        countdownText.Value = left.ToString();
    }

    protected override void OnDestroy()
    {
        // Clears the registration if the box is destroyed in another way, but leaves a newer box
        // that has registered since.
        if (SingletonStatic<WaittingBoxWithCountdown>.IsObj(this)) CloseBox();
    }

    /// <summary>
    /// Whole seconds, with the fraction dropped: 2900 milliseconds give 2, and anything from 999
    /// down to -999 gives 0.
    /// </summary>
    private int Left => (int)((_arg.EndTime - TimeUtil.GetServerTimeStampToMilliseconds_FromCache()) / 1000);

    public sealed class Arg
    {
        public Action? CancelWaitting;

        /// <summary>Unix time in milliseconds, on the server's clock.</summary>
        public long EndTime;
    }
}
