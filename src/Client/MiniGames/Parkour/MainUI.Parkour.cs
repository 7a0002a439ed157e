/*
 * Switches the race widgets of the main screen on and off, and passes button clicks on to
 * ParkourDataManager, GameService or the scene controller. UpdateParkourControls sets the starting
 * state from ParkourDataManager. That manager later shows or hides the restart and gift buttons as
 * a race starts, a team finishes or the match ends. SelfPlayerFennikSetPosition ends the waiting
 * state.
 */
using RunnerColor = DefProto.Color;

namespace Client;

/// <summary>The parts of the main screen that are shown during a parkour race.</summary>
public sealed partial class MainUI
{
    public SceneObject TopRightParkourRoot;
    public SceneObject ParkourNotice;
    public Text ParkourNoticeTexRed;
    public Text ParkourNoticeTexBule;
    public Text ParkourNoticeTex2;
    public SceneObject m_ParkourWaitObj;
    public SceneObject m_ParkourIntroduceObj;
    public SceneObject m_ParkourRestartObj;
    public SceneObject m_ParkourEndGiftObj;
    public MainUIPhotograph mainUIPhotograph;

    /// <summary>
    /// Null when the current scene has no parkour controller, so the quit and transmission buttons
    /// then do nothing.
    /// </summary>
    private static SceneParkourController? Race => SceneMan.Instance.GetCurrentSceneController<SceneParkourController>();

    public void SetParkourEndGiftObjState(bool show) => m_ParkourEndGiftObj.IsActive = show;

    public void SetParkourIntroduceObjState(bool show) => m_ParkourIntroduceObj.IsActive = show;

    public void SetParkourRestartObjState(bool show) => m_ParkourRestartObj.IsActive = show;

    public void SetParkourWaitState(bool show) => m_ParkourWaitObj.IsActive = show;

    public void OnClickParkourIntroduce() => UIParkourIntroduce.ShowParkourIntrocue(null);

    public void OnClickParkourRestart()
    {
        if (ParkourDataManager.Instance.IsFennikLogin()) GameService.Instance.OnCSParkourRenew(true);
    }

    public void OnClickParkOurGift() => ParkourDataManager.Instance.ShowParkourEndGift();

    public void OnClickQuitGame() => Race?.OnClickGameQuit();

    public void OnClickTransmission() => Race?.OnClickTransmission();

    public void ParkourSuccess() => GameService.Instance.ParkourGameEnd();

    public void ParkourSurrender() => GameService.Instance.ParkourGameQuit(_ => LeaveParkourGame());

    public void LeaveParkourGame() => SceneParkourController.GoToPark();

    private void UpdateParkourControls(bool isInRace)
    {
        var data = ParkourDataManager.Instance;
        var isFromLobby = isInRace && data.IsFennikLogin();
        TopRightParkourRoot.IsActive = ParkourNotice.IsActive = isInRace;
        SetParkourIntroduceObjState(isFromLobby);
        // ChunkIds is empty until a course has been received: ClearGameState empties it, and
        // OnMatchEnterPush fills it from the push.
        SetParkourWaitState(isFromLobby && data.ChunkIds.Count == 0);
        // Both buttons start hidden. UpdateRestartButton and SetGiftObjState show them once the
        // result allows it.
        SetParkourRestartObjState(false);
        SetParkourEndGiftObjState(false);
        if (isInRace) ShowRunnerColor();
    }

    /// <summary>Shows whether the player is red or blue, and warns them not to touch the other colour.</summary>
    private void ShowRunnerColor()
    {
        // Any colour except Cblue is shown as red, including the Cidle that ClearGameState sets.
        var isBlue = ParkourDataManager.Instance.SelfPlayerColor == RunnerColor.Cblue;
        ParkourNoticeTexRed.Object.IsActive = !isBlue;
        ParkourNoticeTexBule.Object.IsActive = isBlue;
        ParkourNoticeTexRed.Value = "红色";
        ParkourNoticeTexBule.Value = "蓝色";
        ParkourNoticeTex2.Value = isBlue ? "不要触碰红色" : "不要触碰蓝色";
    }

    /// <summary>Called when the course is ready and the player is standing at the start.</summary>
    private void SelfPlayerFennikSetPosition()
    {
        SetParkourWaitState(false);
        // Reads the colour again, because the controls may have been set up before
        // OnMatchEnterPush assigned SelfPlayerColor.
        ShowRunnerColor();
    }
}
