/*
 * Shows whether a finished duel was won, lost or drawn, then closes itself. OnOpened picks the
 * outcome from the result it is given, and OnFrame adds up frame times until they exceed Duration.
 * Leaving the scene closes the window earlier, through a listener that is registered while the
 * component is enabled.
 */
using DefProto;

namespace Client;

/// <summary>Shows the result of the player's duel for a few seconds.</summary>
public sealed class UIDuelSettlement : UITopWindow<SCDuelStatePush.Types.Result>
{
    public SceneObject WinGo;
    public SceneObject FailureGo;
    public SceneObject DrawGo;
    public Text WinText;

    /// <summary>The player's face, which is visible only if they have won.</summary>
    public Image face;
    public float Duration = 5;

    private float timer;

    protected override void OnOpened(SCDuelStatePush.Types.Result? arg)
    {
        // A missing result counts as winner 0, which means a draw. With uid 7, winner 7 activates
        // WinGo, winner 3 FailureGo and winner 0 DrawGo.
        var winner = arg?.WinPlayerId ?? 0;
        DrawGo.IsActive = winner == 0;
        WinGo.IsActive = winner != 0 && winner == DataManager.Instance.uid;
        if (arg is { IsSurrendered: true }) WinText.Value = "对方认输离场，这场决斗是你赢了！";
        Util.ShowHeadPic(face, DataManager.Instance.roleData?.avatar ?? 0, laughs: true);
        FailureGo.IsActive = winner != 0 && winner != DataManager.Instance.uid;
    }

    public override void Close()
    {
        base.Close();
        OnClosed();
    }

    protected override void OnEnable() => EventDispatcher.Instance.AddListener<SceneType>(EventType.ExitScene, OnExitScene);

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnFrame()
    {
        timer += World.Time.Delta;
        if (timer > Duration) CloseAndRelease();
    }

    private void OnExitScene(SceneType next) => CloseAndRelease();

    private void CloseAndRelease()
    {
        Close();
        Release();
    }
}
