using DefProto;
using DuelState = DefProto.SCDuelStatePush.Types.DuelState;

namespace Client;

/// <summary>Shows all duels in the scene, and runs the player's own duel.</summary>
public sealed partial class DuelDataManager : Singleton<DuelDataManager>, IOnClear, IStartsWithWorld
{
    private const string UnsuitableGroundText = "请在水平开阔的地方进行决斗";

    private readonly Dictionary<long, SceneObject> duelArenas = [];
    private readonly Dictionary<long, bool> DuelActionRunningDict = [];
    private UIDuelPanel? duelPanel;

    /// <summary>When the duel's time is up, as Unix time in milliseconds on the server's clock.</summary>
    public long DuelEndTimeStamp { get; private set; }

    /// <summary>The ID of the duel that the player has agreed to, or 0 if there is none.</summary>
    public long DuelGameID { get; set; }

    public long OtherUid { get; set; }

    public int SelfCoin { get; set; }

    public int SelfHp { get; set; }

    public int OtherCoin { get; set; }

    public int OtherHp { get; set; }

    public int MaxCoin { get; set; }

    public void Init() { }

    public void OnClear() { }

    public void OnDuelStatePush(SCDuelStatePush push)
    {
        var isSelfDuel = push.GameId == DuelGameID;
        if (isSelfDuel) StoreCoinsAndBalloons(push);
        switch (push.State)
        {
            // The duel ended before the player entered the scene, but its loser is still transformed.
            case DuelState.Dsfinish when push.Players.Count == 1 && push.Result is { } result:
                foreach (var uid in push.Players.Keys)
                    if (GameManager.Instance.GetPlayer(uid) is { } loser) Transform(loser, result);
                break;
            case DuelState.Dsrunning or DuelState.Dsfinish when GameManager.Instance.selfPlayer is { } self:
                self.StartRoutine(DuelActionFlow(push));
                break;
            case DuelState.DsnotReady when isSelfDuel:
                Util.ShowFlyText(UnsuitableGroundText);
                break;
            case DuelState.Dsinit:
                StartDuel(push, isSelfDuel);
                break;
        }
    }

    private void StoreCoinsAndBalloons(SCDuelStatePush push)
    {
        foreach (var (uid, player) in push.Players)
        {
            if (uid == DataManager.Instance.uid) (SelfCoin, SelfHp) = (player.Coin, player.BalloonCount);
            else (OtherCoin, OtherHp) = (player.Coin, player.BalloonCount);
        }
    }
}
