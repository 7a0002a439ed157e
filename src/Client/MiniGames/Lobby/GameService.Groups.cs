/*
 * Sends the request to create a match group; MatchGroupController.CreateNewGroup calls it.
 */
using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    public void CreateNewGroup(Game.Types.Type matchType, Action<SCGroupNew>? success, Action<string, string>? error) =>
        Ask("game.group.new", new CSGroupNew { Type = matchType }, success, error);
}
