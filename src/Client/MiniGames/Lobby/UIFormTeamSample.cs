/*
 * Opens the lobby window with made-up data, so that its states can be viewed without a server. The
 * public methods differ only in the arguments they pass to Show. Show loads the tables and stores
 * the lobby update before it opens the window, because seats read shared lobby data when they are
 * filled.
 */
using DefProto;
using Phase = DefProto.HouseGame.Types.Phase;

namespace Gallery;

public sealed class UIFormTeamSample : Sample
{
    public void ShowBeforePlayerIsReady() => Show(isReady: false);

    public void ShowStartButton() => Show(isReady: true);

    public void ShowEightSeats() => Show(isReady: true, seats: 8);

    /// <summary>
    /// The player is ready but the other one isn't, which also makes MayGoOn true for the player.
    /// </summary>
    public void ShowAfterLongWait() => Show(isReady: true, isMateReady: false);

    private static void Show(bool isReady, int seats = 2, bool isMateReady = true)
    {
        World.Current.Surface.IsPortrait = true;
        TableManager.Instance.LoadTables();
        FormTeamDataManager.Instance.SetSCHouseGameUpdate(new SCHouseGameUpdate
        {
            GameData = new HouseGame { Type = (int)HouseGame.Types.Type.Gobang, Phase = Phase.Ready, SlotNum = seats },
            Players =
            {
                new HouseGamePlayer
                {
                    // SlotId isn't set here, so it keeps the protobuf default of 0.
                    User = new HouseGameUser { Nickname = "小满", PhotoUrl = "avatar:300001" }, IsMaster = true, IsReady = isReady,
                    MayGoOn = !isMateReady,
                },
                new HouseGamePlayer
                {
                    User = new HouseGameUser { Uid = 2, Account = "2", Nickname = "大熊", PhotoUrl = "avatar:300004" }, IsReady = isMateReady,
                    SlotId = isReady ? 1 : 5
                },
            },
            WatcherUids = { 3 },
            Watchers = { "米朵" },
        });
        if (ResourceManager.Instance.LoadSceneObject("Assets/GameRes/Team/Gobang/Prefabs/ui_form_team.prefab") is { } view)
            UIManager.Instance.OpenLevelWindow(view);
    }
}
