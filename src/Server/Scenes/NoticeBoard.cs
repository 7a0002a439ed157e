/*
 * Answers a route with one text, put together anew for each request from fixed lines and from what
 * other features say about the player, their scene and the contests.
 */
using DefProto;

namespace Server;

/// <summary>The notice board on the square. It tells players how friends can join them, and what there is to do today.</summary>
public sealed class NoticeBoard(ParkServer server) : Feature(server)
{
    [Route("room.scene.notice")]
    public SCRoomSceneNotice GetNotice(Player player, CSRoomSceneNotice request)
    {
        // Entries that don't apply are null, and OfType drops them below, so they leave no blank
        // gap.
        string?[] news =
        [
            "欢迎来到星屿游苑！",
            Server.OpenPorts is var (port, contentPort) && IsOwnerOrFriend(player)
                ? ParkAddresses.DescribeHowToJoin(port, contentPort) : null,
            Server.Get<GuideBook>().DescribeNextPrize(player),
            player.Scene is { } scene ? Server.Get<Airdrop>().DescribeNextAirdrop(scene) : null,
            $"⛵ 海上冒险：{Catalogue.BoatOpeningHours}，两个人一起到码头上船。",
            Server.Get<Contests>().DescribeForNoticeBoard(),
            "请文明游玩，爱护花草，祝你玩得开心。",
        ];
        return new SCRoomSceneNotice { Content = string.Join("\n\n", news.OfType<string>()) };
    }

    /// <summary>
    /// The var pattern always matches and only names the owner. This runs only while OpenPorts has
    /// a value.
    /// </summary>
    private bool IsOwnerOrFriend(Player player) =>
        Server.Get<ParkOwner>() is var owner && (owner.IsOwner(player) || Server.Get<Friends>().AreFriends(player.Uid, owner.Uid));
}
