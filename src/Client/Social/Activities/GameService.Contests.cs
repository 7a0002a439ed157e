using DefProto;

namespace GameServer;

/// <summary>Sends requests about contests, teams and the stage to the server, and receives updates about them.</summary>
public sealed partial class GameService
{
    /// <summary>Whether the player left the stage by choice. Otherwise, they are told that the contest host sent them off.</summary>
    public bool ExitBySelf { get; set; }

    /// <summary>Whether the player has asked to step onto the stage. If so, their microphone is switched on there.</summary>
    public bool EnterBySelf { get; set; }

    public Action<SCTeamInfo>? TeamInfoEvent { get; set; }

    public Action<SCGameUpdate>? GameUpateEvent { get; set; }

    public Action<SCTeamInvite>? InviteeTeamEvent { get; set; }

    public Action<SCStageUpdate>? StageUpdateEvent { get; set; }

    public void ControlStage(bool shouldOpen) => Ask<SCStageControl>(
        "room.stage.control",
        new CSStageControl { Action = shouldOpen ? CSStageControl.Types.Action.Open : CSStageControl.Types.Action.Close },
        null);

    /// <summary>Asks the server to begin or end a singing contest.</summary>
    public void StartOrEndSingingContest(bool isStart) => Ask<SCStageControl>(
        "room.stage.control",
        new CSStageControl { Action = isStart ? CSStageControl.Types.Action.Open : CSStageControl.Types.Action.Close, Singing = true },
        null);

    public void EnterStage(Action? succ = null, Action<string, string>? err = null)
    {
        EnterBySelf = true;
        AskWhileStandingStill<SCStageEnter>("room.stage.enter", new CSStageEnter(), _ => succ?.Invoke(), (code, message) =>
        {
            EnterBySelf = false;
            err?.Invoke(code, message);
        });
    }

    public void ExitStage(Action? succ = null, Action<string, string>? err = null)
    {
        // Players who are no longer on the stage have been sent off by the contest host.
        ExitBySelf = DataManager.Instance.IsPlayerOnStage(DataManager.Instance.uid);
        // Stop the player first. If they kept walking, the game would ask them again whether to leave the stage.
        AskWhileStandingStill<CSStageExit>("room.stage.exit", new CSStageExit(), _ => succ?.Invoke(), (code, message) =>
        {
            ExitBySelf = false;
            err?.Invoke(code, message);
        });
    }

    public void KickStage(long uid, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCStageKick>("room.stage.kick", new CSStageKick { KickedPlayerId = uid }, _ => succ?.Invoke(), err);

    public void GameControl(ActivityState _stat, ActivityType _type, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCGameControl>(
            "room.game.control",
            new CSGameControl { GameEvent = (Game.Types.Event)_stat, GameType = (Game.Types.Type)_type },
            _ => succ?.Invoke(),
            err);

    public void ShowVote(Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCShowVote>("room.show.vote", new CSShowVote(), _ => succ?.Invoke(), err);

    public void TeamJoin(int teamID, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCTeamJoin>("room.team.join", new CSTeamJoin { Id = teamID }, _ => succ?.Invoke(), err);

    public void TeamExit(Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCTeamExit>("room.team.exit", new CSTeamExit(), _ => succ?.Invoke(), err);

    public void TeamUpdate(int teamID, string teamName, Action<string, string>? err = null) =>
        Ask<SCTeamUpdate>("room.team.update", new CSTeamUpdate { Id = teamID, Name = teamName }, null, err);

    public void NewTeam(Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCTeamNew>("room.team.new", new CSTeamNew(), _ => succ?.Invoke(), err);

    public void DismissTeam(int teamId, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCTeamDismiss>("room.team.dismiss", new CSTeamDismiss { Id = teamId }, _ => succ?.Invoke(), err);

    public void InvitePlayer(int teamId, long uid, Action? succ = null, Action<string, string>? err = null) =>
        Ask<SCTeamInvite>("room.team.invite", new CSTeamInvite { TeamId = teamId, TargetPlayerId = uid }, _ => succ?.Invoke(), err);

    public void StarLightAddScore(int circleId, Vector3 pos, Action? succ = null, Action<string, string>? err = null)
    {
        var message = new CSGameStarLightAddPoint { TrackLightId = circleId, Position = pos };
        Ask<SCGameStarLightAddPoint>("room.starlight.addpoint", message, _ => succ?.Invoke(), err);
    }

    [Push("room.team.update_push")]
    private void OnTeamInfo(SCTeamInfo push) => TeamInfoEvent?.Invoke(push);

    [Push("room.game.update_push")]
    private void OnGameUpdate(SCGameUpdate push) => GameUpateEvent?.Invoke(push);

    [Push("room.team.invite_push")]
    private void OnInviteeTeam(SCTeamInvite push) => InviteeTeamEvent?.Invoke(push);

    [Push("room.stage.update")]
    private void OnStageUpdate(SCStageUpdate push) => StageUpdateEvent?.Invoke(push);
}
