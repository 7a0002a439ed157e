/*
 * Wraps each request in its message and hands it to Ask with a route name and the caller's
 * callbacks. Both callbacks are optional: MatchGroupController starts a match without them,
 * because changes of the match reach it as separate pushes. The error callback gets two strings,
 * the first of which serves as the refusal code for team invitations.
 */
using DefProto;
using GameType = DefProto.Game.Types.Type;

namespace GameServer;

/// <summary>Sends requests about teams, and about the groups in which they race or look for opponents.</summary>
public sealed partial class GameService
{
    public void CreateNewGroup(GameType matchType, Action<SCGroupNew>? success = null, Action<string, string>? error = null) =>
        Ask("game.group.new", new CSGroupNew { Type = matchType }, success, error);

    public void RemoveGroup(Action<SCGroupRemove>? success = null, Action<string, string>? error = null) =>
        Ask("game.group.remove", new CSGroupRemove(), success, error);

    public void BeginMatch(GameType gameType, Action<SCMatchBegin>? success = null, Action<string, string>? error = null) =>
        Ask("game.match.begin", new CSMatchBegin { Type = gameType }, success, error);

    /// <summary>
    /// Used both to start a local game and to confirm a match that was found.
    /// </summary>
    public void MatchReady(GameType gameType, Action<SCMatchReady>? success = null, Action<string, string>? error = null) =>
        Ask("game.match.ready", new CSMatchReady { Type = gameType }, success, error);

    /// <summary>
    /// Stops a search, and also declines a match that was found and awaits confirmation.
    /// </summary>
    public void MatchCancel(GameType gameType, Action<SCMatchCancel>? success = null, Action<string, string>? error = null) =>
        Ask("game.match.cancel", new CSMatchCancel { Type = gameType }, success, error);

    public void CommonTeamInvite(
        long teamID, long inviteeID, Action<SCGameTeamInvite>? success = null, Action<string, string>? error = null) =>
        Ask("game.team.invite", new CSGameTeamInvite { TeamId = teamID, InviteeId = inviteeID }, success, error);

    public void CommonTeamExit(Action<SCGameTeamExit>? success = null, Action<string, string>? error = null) =>
        Ask("game.team.exit", new CSGameTeamExit(), success, error);

    public void CommonTeamInviteReply(
        long teamID, long inviterID, bool agree, Action<SCGameTeamReply>? success = null, Action<string, string>? error = null) =>
        Ask("game.team.reply", new CSGameTeamReply { TeamId = teamID, InviterId = inviterID, IsAgree = agree }, success, error);
}
