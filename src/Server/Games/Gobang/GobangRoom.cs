using DefProto;
using Phase = DefProto.Gobang.Types.Phase;

namespace Server;

/// <summary>One party at gobang.</summary>
public sealed class GobangRoom : GameRoom
{
    private readonly SCGobangInfoPush info = new();

    internal bool Put(Player player, int x, int y) => false;

    protected override void Begin()
    {
        info.Phase = Phase.Running;
        Push("room.gobang.info_push", info);
    }

    protected override void OnCame(Player player) => player.Push("room.gobang.info_push", info);
}
