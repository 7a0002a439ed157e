using DefProto;

namespace Server;

/// <summary>The board at the square: how friends come in, then what there is to do today, the most rewarding first.</summary>
public sealed class NoticeBoard(ParkServer server) : Feature(server)
{
    [Route("room.scene.notice")]
    public SCRoomSceneNotice Read(Player player, CSRoomSceneNotice request)
    {
        string?[] news =
        [
            "欢迎来到星屿游苑！",
            Server.OpenPorts is var (port, contentPort) ? ParkAddresses.Describe(port, contentPort) : null,
            Server.Get<GuideBook>().News(player),
            player.Scene is { } scene ? Server.Get<Airdrop>().News(scene) : null,
            $"⛵ 海上冒险：{Catalogue.OpenHours}，两个人一起到码头上船。",
            Server.Get<Contests>().News(),
            "请文明游玩，爱护花草，祝你玩得开心。",
        ];
        return new SCRoomSceneNotice { Content = string.Join("\n\n", news.OfType<string>()) };
    }
}
