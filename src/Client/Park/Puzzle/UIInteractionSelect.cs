/*
 * Lets the player pick parkour, the puzzle or the smaller games, and opens the next window for
 * that choice. Parkour and the puzzle both go through ShowGameDescription, which links the
 * description back to this window. From there a parkour button creates a group, while the puzzle
 * button leads through the friend list to InviteToPuzzle, which sends the request. The steps after
 * the description are static, because this window has been closed by then.
 */
using DefProto;
using GameType = DefProto.Game.Types.Type;

namespace Client;

/// <summary>The window in which the player chooses a game for two.</summary>
public sealed class UIInteractionSelect : UIPopWindow
{
    private const int PuzzleId = 11001;

    public void OnClickParkourGame()
    {
        // Outside the park scene no description opens, but the click still closes the window.
        if (SceneMan.Instance.GetCurrentSceneController<SceneParkController>() is not null)
        {
            ShowGameDescription("park_Parkour", FacilityType.Tparkour, new UIMatchGame.MatchGameArg
            {
                Title = "默契对决",
                Info = "比赛期间两名玩家需要协力通过各种机关，抢在另一队玩家前率先到达终点！",
                ImageInfos = GetPicturePaths("UI/Parkour/BigTextures/img_explain_Parkour"),
                MatchGameBtnItemDataList =
                    [CreateModeButton("匹配模式", GameType.ParkourFree), CreateModeButton("私人比赛", GameType.ParkourLocal)],
            });
        }
        OnClickClose();
    }

    public void OnClickMatchGame()
    {
        // The progress text falls back to level 0 while there is no own player.
        ShowGameDescription("eliminate", FacilityType.Tpuzzle, new UIMatchGame.MatchGameArg
        {
            Title = "立体消消乐",
            Info = "两名玩家需要协力寻找相同的物品并搬到中间，当凑齐三个相同的物品时便会消除掉！",
            LevelInfo = $"(关卡进度{GameManager.Instance.selfPlayer?.playerData.eliminateLevel ?? 0})",
            ImageInfos = GetPicturePaths("UI/Eliminate/BigTextures/img_explain_Eliminate"),
            MatchGameBtnItemDataList = [new() { BtnInfo = "邀请好友", OnClickAction = AskWhomToInviteToPuzzle }],
        });
        OnClickClose();
    }

    public void OnClickSubGames()
    {
        UIManager.Instance.OpenPopWindow(UIDef.UISubGameSelect);
        OnClickClose();
    }

    public void OnClickClose() => Close();

    /// <summary>Closes the window when the player is invited to the puzzle or a race.</summary>
    internal static void CloseWhenInvited(UIPopWindow window) =>
        SceneParkController.CloseWhenInvited(window, FacilityType.Tpuzzle, FacilityType.Tparkour);

    /// <summary>
    /// The pictures of a game must be numbered 1 to 3: "img_explain_Parkour" gives
    /// "img_explain_Parkour1", "img_explain_Parkour2" and "img_explain_Parkour3".
    /// </summary>
    private static string[] GetPicturePaths(string commonPath) => [commonPath + "1", commonPath + "2", commonPath + "3"];

    private static MatchGameBtnItem.MatchGameBtnItemData CreateModeButton(string text, GameType mode) => new()
    {
        BtnInfo = text,
        OnClickAction = () => SceneParkController.CreateParkourGroup(mode),
    };

    private static void ShowGameDescription(string uiName, FacilityType facility, UIMatchGame.MatchGameArg game)
    {
        game.ClickBtnInvokeCloseCallback = false;
        // Opens a new selection window instead of showing this one again, because the click
        // handlers close this one right after the description opens.
        game.CloseAction = () => UIManager.Instance.OpenPopWindow(UIDef.UIInteractionSelect);
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourMatchGame, CloseWhenInvited, game);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", uiName));
        EventDispatcher.Instance.DispatchEvent(EventType.ParkGuideFacilityState, facility, ParkGuide.Types.FacilityRecordType.FrtOpen);
    }

    private static void AskWhomToInviteToPuzzle()
    {
        // Invitations go to players in the same voice channel, so both checks come before the
        // friend list, which would otherwise have nobody to show.
        if (!VoiceRoomManager.Instance.IsInVoiceMainRoom)
        {
            Util.ShowFlyText("您当前未处于语音频道中" + RideCompanion.HowToMeetHint, 2);
            return;
        }
        var companions = ParkDataManager.Instance.GetVoiceRoomPlayersId();
        if (companions.Count == 0)
        {
            Util.ShowFlyText("您当前所在语音频道中没有可邀请的玩家" + RideCompanion.HowToMeetHint, 2);
            return;
        }
        UIManager.Instance.OpenPopWindow(UIDef.UIFriendList, args: new UIFriendListController.UIFriendArg
        {
            PlayerList = companions,
            InvitationType = UIFriendListController.InvitationType.Eliminate,
            SelectPlayersDelegate = InviteToPuzzle,
        });
    }

    private static void InviteToPuzzle(List<long>? chosenUids)
    {
        // Ends without a request if no companion is found for the chosen ids.
        if (RideCompanion.FindAvailableCompanion(chosenUids) is not { } companion) return;
        // The waiting box appears only after the server has accepted the request. Cancelling there
        // must send the same facility type and PuzzleId as the start; a refusal shows a text for
        // its code instead.
        GameService.Instance.OnSendCSFacilityStart(
            FacilityType.Tpuzzle, PuzzleId, Facility.Types.ModelType.Mtidle, companion.playerData.uid, 0,
            _ => WaittingInviteBox.ShowBox(() => GameService.Instance.OnSendCSFacilityCancel(FacilityType.Tpuzzle, PuzzleId)),
            (code, _) => RefusalTexts.ShowInviteeRefusal(code));
    }
}
