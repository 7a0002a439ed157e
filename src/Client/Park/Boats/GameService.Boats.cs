using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    /// <summary>Of no use to the client.</summary>
    [Push("room.boat.attackstate_push")]
    private void OnBoatAttackStatePush(SCBoatAttackStatePush push) { }
}
