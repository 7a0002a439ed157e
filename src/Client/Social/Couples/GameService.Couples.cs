using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    /// <param name="succ">Gets the partner of a player, or none.</param>
    public void GetCPInfo(long uid, Action<SCPlayerCoupleInfo?> succ) => Ask<SCPlayerCoupleInfo>("room.couple.info", new CSPlayerCoupleInfo { Uid = uid }, succ);
}
