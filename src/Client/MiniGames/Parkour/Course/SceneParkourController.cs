/*
 * Ties the race's course to the scene and decides what quitting, a new round and changes among the
 * players lead to. For players from the park the constructor builds the course at once, while for
 * Fennik logins it may have to wait for ParkourGameStart. The chunkController is replaced in each
 * new round, so it should be read from the property when needed and not kept. Most of the race's
 * state is in ParkourDataManager, and the handlers here react after it has changed.
 */
using DefProto;
using SecondaryItemData = Client.UIMsgSecondaryBtnItem.SecondaryItemData;
using ShowBtnEnum = Client.UIMsgSecondaryConfirm.ShowBtnEnum;

namespace Client;

/// <summary>Controls the scene of the parkour race. Players come there from the park, or from the game's own lobby.</summary>
[SceneController(SceneType.ParkourScene)]
public sealed partial class SceneParkourController : SceneController
{
    public SceneParkourController() : base(SceneType.ParkourScene)
    {
        GameManager.Instance.StopSceneInvitee = true;
        chunkController = new ChunkController(this);
        // In a Fennik login the section IDs may not have arrived yet. ParkourGameStart then builds
        // the course later.
        if (!Data.IsFennikLogin() || Data.ChunkIds.Count > 0) chunkController.UpdateChunkData();
        var events = EventDispatcher.Instance;
        events.AddListener<SCMachineStatePush?>(EventType.ParkourMachineUpdate, OnUpdateMachineState);
        events.AddListener<SCMatchEnterPush>(EventType.ParkourGameStart, ParkourGameStart);
        events.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayerExitScene);
        events.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayerJoinScene);
        // Machine states received before this controller began to listen raise no further event,
        // so they are applied here.
        InitUpdateMachineState();
    }

    public ChunkController chunkController { get; private set; }

    private static ParkourDataManager Data => ParkourDataManager.Instance;

    public override void Clear()
    {
        chunkController.Clear();
        MatchGroupController.Instance.ClearCurrentGroup();
        ExitVoice();
    }

    public void OnClickGameQuit()
    {
        var isRunning = Data.HasGameRunning;
        Action leave = Data.IsFennikLogin() ? () => App.QuitToGameEntry() : GoToPark;
        // A new round is offered only between races and while CanRunAgain holds. In all other
        // cases the player gets the plain question below.
        if (Data.IsFennikLogin() && !isRunning && Data.CanRunAgain)
        {
            ShowQuestion(
                "您是否退出默契对决?", new() { BtnTxtInfo = "再来一次", OnBtnClickAction = () => GameService.Instance.OnCSParkourRenew(true) },
                new() { BtnTxtInfo = "退出", OnBtnClickAction = leave });
            return;
        }
        // During a race the player leaves only after the server has accepted the quit request.
        // Otherwise there is nothing to report, and leave runs directly.
        ShowQuestion(
            isRunning ? "比赛还在继续，是否决定退出" : "您是否决定退出?",
            new() { BtnTxtInfo = "确定", OnBtnClickAction = isRunning ? () => GameService.Instance.ParkourGameQuit(_ => leave()) : leave },
            new() { BtnTxtInfo = "取消" });
    }

    public void OnClickTransmission() => UIManager.Instance.ShowSecondaryConfirm(
        "", "是否传送到上一复活点", [new() { BtnTxtInfo = "传送", OnBtnClickAction = () => chunkController.SelfPlayerGotoReborn(false) }],
        ShowBtnEnum.Blue);

    internal static void GoToPark() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null);

    private static void ShowQuestion(string question, SecondaryItemData firstButton, SecondaryItemData secondButton)
    {
        // The wording and buttons fit the state at the time of asking. If the race ends while the
        // question is open, the value goes from true to false and the question closes.
        var isRunning = Data.HasGameRunning;
        AutoClose.When(
            UIManager.Instance.ShowSecondaryConfirm("", question, [firstButton, secondButton], ShowBtnEnum.BlueBlue),
            () => Data.HasGameRunning != isRunning);
    }

    private void ParkourGameStart(SCMatchEnterPush push)
    {
        if (!Data.IsFennikLogin()) return;
        if (push.IsRenew)
        {
            // The old controller must lose its sections and its listeners before it is replaced,
            // or two controllers would react to the same events. The new one starts with empty
            // tracks, so UpdateChunkData builds again.
            chunkController.OnDestoryChunk();
            chunkController.Clear();
            chunkController = new ChunkController(this, chunkController);
        }
        chunkController.UpdateChunkData();
        FormTeamDataManager.Instance.TrackPointGameStart();
        // Must come after UpdateChunkData, which registers the course's listener for this event.
        EventDispatcher.Instance.DispatchEvent(EventType.SelfPlayerFennikSetPosition);
    }

    private void OnUpdateMachineState(SCMachineStatePush? push) => InitUpdateMachineState();

    private void InitUpdateMachineState()
    {
        if (Data.ReceivedActiveMachine) chunkController.RestoreCheckpoints(Data.ActiveMachineID);
    }

    private static void OnPlayerJoinScene(List<Player> players)
    {
        var mate = MatchGroupController.Instance.GetOtherPlayerId();
        if (players.Exists(player => player.playerData.uid == mate)) Data.ReportTeammateToHostApp();
    }

    private static void OnPlayerExitScene(List<Player> players)
    {
        if (!Data.IsFennikLogin()) return;
        Data.UpdateRestartButton();
        var mate = MatchGroupController.Instance.GetOtherPlayerId();
        // A mate ID of 0 withdraws the offer no matter who left. Otherwise it is withdrawn only if
        // the teammate is among the leaving players.
        if (mate == 0 || players.Exists(player => player.playerData.uid == mate)) Data.WithdrawGiftOffer();
    }
}
