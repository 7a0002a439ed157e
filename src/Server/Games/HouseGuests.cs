using DefProto;

namespace Server;

/// <summary>Players in a mini-game's lobby ask others in from the park.</summary>
public sealed class HouseGuests(ParkServer server) : Feature(server)
{
    private static readonly TimeSpan PatienceTime = TimeSpan.FromMinutes(2);
    private static readonly TimeSpan Pause = TimeSpan.FromSeconds(5);

    /// <summary>By the guest's uid: where they are expected, and since when.</summary>
    private readonly Dictionary<long, (House House, DateTimeOffset Asked)> expected = [];

    [Route("house.guest.list")]
    public SCHouseGuestList List(Player player, CSHouseGuestList request)
    {
        var blocked = Server.Get<Company>().BlockedWith(player);
        return new SCHouseGuestList { Guests = { Server.Players.Where(other => other != player && IsFree(other) && !blocked.Contains(other.Uid)).Select(House.Describe) } };
    }

    [Route("house.guest.invite")]
    public SCHouseGuestInvite Invite(Player player, CSHouseGuestInvite request)
    {
        if (Server.Get<Houses>().Find(player) is not { } house || Server.Find(request.PlayerUid) is not { } guest || guest == player || !IsFree(guest)
            || Server.Get<Company>().BlockedWith(player).Contains(guest.Uid)) return new SCHouseGuestInvite();
        // One question at a time is enough.
        if (!expected.TryGetValue(guest.Uid, out var before) || Server.Clock.Now - before.Asked >= Pause)
        {
            expected[guest.Uid] = (house, Server.Clock.Now);
            guest.Push("room.user.scene_invite_push", new SCUserSceneInvite
            {
                InviterUid = player.Uid,
                InviterName = player.Account.User.NickName,
                InviteeUid = guest.Uid,
                Scene = new DefProto.Scene { SceneType = "house", Id = (long)house.Game.Kind },
                IsOnline = true,
            });
        }
        return new SCHouseGuestInvite { IsInvited = true };
    }

    public override void OnLogout(Player player) => expected.Remove(player.Uid);

    /// <summary>The lobby of that game that a player was asked into, if there is still a place.</summary>
    internal House? FindHost(Player player, MiniGame game) =>
        expected.Remove(player.Uid, out var asked) && asked.House.Game == game && asked.House is { HasPlace: true, Members.Count: > 0 } && Server.Clock.Now - asked.Asked < PatienceTime
            ? asked.House : null;

    /// <summary>Whoever walks in the park can come; others play already.</summary>
    private static bool IsFree(Player player) => player.Scene is { IsPublic: true };
}
