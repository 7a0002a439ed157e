/*
 * Applies the ghost chase to the local game as the contest state changes: it moves the player to
 * their camp, updates ghost flags and looks, and switches the grab button. OnActivityStateChanged
 * drives this and reads the new state from DataManager, because its argument is the old one. Init
 * also listens for players who enter the scene, and Clear removes the flags and ghost looks again.
 */
using DefProto;

namespace Client;

/// <summary>A contest between a red and a blue camp. The ghosts of each camp try to catch the other camp's players.</summary>
public sealed class GhostChaseActivity : ActivityBase
{
    /// <summary>
    /// Largest distance from the camp's point along X and Z. With the camps 80 apart, the starting
    /// squares can't overlap.
    /// </summary>
    private const float Spread = 8;

    private readonly Vector3 redPoint = new(-795, 0, 0);
    private readonly Vector3 bluePoint = new(-795, 0, 80);

    public override ActivityType activityType => ActivityType.GhostChase;

    private protected override string ScorePanel => UIDef.UIGhostChaseScoreInfo;

    private protected override string TeamWindow => UIDef.UIGhostChaseTeamDetail;

    private protected override string ContestWindow => UIDef.UIGhostChaseDetail;

    public override string GetActivityName() => "鬼抓人";

    public override string GetActivityInfoImgPath() => "UI/Common/Textures/img_explain_ghost";

    public override void OnActivityStateChanged(ActivityState previousState)
    {
        // Players already in the ghost scene keep their place, so going from Gaming to Result
        // doesn't send them back to the start.
        var data = DataManager.Instance;
        if (data.activityState is ActivityState.Gaming or ActivityState.Result && !ActivityManager.Instance.SelfInGhostScene())
            MovePlayerToStart(data);
        if (data.activityState == ActivityState.Gaming) data.UpdateAllTeamPlayerState();
        else ResetPlayerAppearances();
        // Ghosts need the grab button to catch others.
        GameManager.Instance.mainUI?.canvasInput.SetInputBtnState(
            true, data is { activityState: ActivityState.Gaming, activityRole: ActivityRole.Player }, false, false);
    }

    public override void Init()
    {
        base.Init();
        EventDispatcher.Instance.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayersEnteredScene);
    }

    public override void Clear()
    {
        base.Clear();
        ResetPlayerAppearances();
    }

    private static void ResetPlayerAppearances()
    {
        // The own player is appended separately and may be null, hence the null checks in the
        // loop.
        foreach (var player in GameManager.Instance.OtherPlayers.Values.Append<Player?>(GameManager.Instance.selfPlayer))
        {
            player?.SetGhostChaseFlag(0, false);
            player?.SetGhostState(false);
        }
    }

    /// <summary>Gives players who enter the scene during the chase the flag of their camp.</summary>
    private void OnPlayersEnteredScene(List<Player> players) => DataManager.Instance.UpdateAllTeamPlayerState();

    private void MovePlayerToStart(DataManager data)
    {
        if (GameManager.Instance.selfPlayer is not { } self) return;
        // Halfway between the camps, at (-795, 0, 40). The host starts here, and players look this
        // way.
        var middle = (redPoint + bluePoint) / 2;
        if (data.activityRole == ActivityRole.Host)
        {
            self.ForceSetPosition(middle);
        }
        else if (data.activityRole == ActivityRole.Player && data.GetSelfTeamData() is { } team)
        {
            var random = World.Current.Random;
            // NextSingle is in [0, 1), so X and Z each shift by -8 up to just under 8.
            var offset = new Vector3(random.NextSingle() * 2 - 1, 0, random.NextSingle() * 2 - 1) * Spread;
            // A team without GhostData starts at the blue point.
            var camp = team.GhostData?.Camp == GhostGameCamp.Red ? redPoint : bluePoint;
            self.ForceSetPosition(camp + offset);
            // Turn the player towards the other camp, because its ghosts come from there.
            self.ForceSetRotation(Angle.GetYaw(middle - camp));
            CameraController.Instance?.LookForward(middle - camp, 10);
        }
    }
}
