/*
 * Plays a player whose client sends what it likes, and checks how little of it reaches the others.
 * A test starts its own TestServer, connects players, lets them Enter and usually Join, and then
 * sends requests through Ask, Refused or the bare Link. Hear returns a list that goes on filling
 * while the server runs, so it is called before the pushes that should count. Time passes when a
 * test calls Run, and limits on frequency are checked by how often it is called between requests.
 */
using DefProto;

namespace Server.Tests;

/// <summary>Requests that no window of the game would send.</summary>
public class NuisanceTests
{
    [Fact]
    public void Nobody_is_held_from_afar_or_without_a_pause_or_by_whom_they_have_blocked()
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        var (badUid, uid) = (bad.Enter("坏").User.Uid, victim.Enter("阿星").User.Uid);
        foreach (var player in new[] { bad, victim }) player.Join();
        var grabs = victim.Hear<SCScenePlayerCatch>("room.player.catch_push");
        // Of 36 requests within 1.44 seconds two get through, so the pause between two grabs is
        // shorter than that, but too long for a third.
        Assert.Equal([uid, uid], Try());

        bad.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new Vector3 { X = 10 } } });
        // From ten units away the pushes still come, but name 0 as their target, so nobody is
        // held. That is why two zeros are expected and not an empty list.
        Assert.Equal([0, 0], Try());

        // The player comes back within reach first, so that only the block can explain the zeros
        // that follow.
        bad.Link.Notify("room.player.update", new CSPlayerUpdate { Transform = new PlayerTransform { Position = new Vector3 { X = 1 } } });
        victim.Ask<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = badUid });
        Assert.Equal([0, 0], Try());

        // 25 times a second, for a second and a half.
        List<long> Try()
        {
            grabs.Clear();
            for (var i = 0; i < 36; i++)
            {
                bad.Link.Notify("room.player.catch", new CSScenePlayerCatch { TargetPlayerId = uid });
                test.Run(0.04);
            }
            return grabs.ConvertAll(grab => grab.TargetPlayerId);
        }
    }

    [Fact]
    public void Nobody_is_struck_by_whom_they_have_blocked_and_nobody_pays_for_it()
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        var (badUid, uid) = (bad.Enter("坏").User.Uid, victim.Enter("阿星").User.Uid);
        foreach (var player in new[] { bad, victim }) player.Join();
        var hammer = new CSGoodsBuyAndUse { Id = 200001, Amount = 1, Type = DefProto.Type.Eprops, TargetPlayerId = uid };
        // The first use goes through. It shows that the request itself is valid, and gives the
        // gold against which the refused one is compared.
        var left = bad.Ask<SCGoodsBuyAndUse>("room.goods.use", hammer).GoldCoin;
        victim.Ask<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = badUid });
        Assert.Equal("OBE-103", bad.Refused<SCGoodsBuyAndUse>("room.goods.use", hammer));
        Assert.Equal(left, (ulong)test.Park.Find(badUid)!.Account.Gold);
        // The one prop is from the use before the block; a second would mean that the refused
        // hammer had struck after all.
        Assert.Single(test.Park.Find(uid)!.State.Props);
    }

    /// <summary>Each invitation opens a window.</summary>
    [Fact]
    public void Nobody_is_invited_without_a_pause_or_by_whom_they_have_blocked()
    {
        using var test = new TestServer();
        var (bad, victim) = (test.Connect(), test.Connect());
        var (badUid, uid) = (bad.Enter("坏").User.Uid, victim.Enter("阿星").User.Uid);
        foreach (var player in new[] { bad, victim }) player.Join();
        var invitations = victim.Hear<SCFacilityInvitePush>("room.facility.invite_push");
        Ask(100);
        // A hundred requests go out before the server runs again, and one invitation may come of
        // them. Pushes that cancel an invitation don't count.
        Assert.Single(invitations, invitation => !invitation.Cancel);

        victim.Ask<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = badUid });
        // Three seconds pass and the list is emptied, so that neither the earlier invitation nor a
        // short pause after it decides the next check.
        test.Run(3);
        invitations.Clear();
        Ask(1);
        Assert.DoesNotContain(invitations, invitation => !invitation.Cancel);

        void Ask(int times)
        {
            var invitation = new CSFacilityStart { Type = Facility.Types.Type.TferrisWheel, Id = 2001, InviteUid = uid };
            for (var i = 0; i < times; i++) bad.Link.Request<SCFacilityStart>("room.facility.start", invitation, null);
            test.Run(0.1);
        }
    }

    [Fact]
    public void Of_many_who_ask_for_a_friendship_the_last_ten_wait_for_an_answer()
    {
        using var test = new TestServer();
        var victim = test.Connect();
        var uid = victim.Enter("阿星").User.Uid;
        victim.Join();
        var asked = victim.Hear<ImFriendRequest>("im.friend.asked");
        for (var i = 1; i <= 14; i++)
        {
            var other = test.Connect();
            other.Enter($"{i}");
            other.Ask<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
        }
        test.Run(0.1);
        // The victim is present and answers nobody, so after ten pushes the other four requests
        // aren't shown.
        Assert.Equal(10, asked.Count);

        victim = test.Connect();
        victim.Enter("阿星");
        // Waiting requests are pushed on joining, so the list has to be there before Join.
        asked = victim.Hear<ImFriendRequest>("im.friend.asked");
        victim.Join();
        test.Run(0.1);
        // Range(5, 10) gives 5 to 14: of 14 requests the first four have given way, and the rest
        // come oldest first.
        Assert.Equal(Enumerable.Range(5, 10).Select(number => $"{number}"), asked.Select(request => request.Name));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Nobody_is_asked_for_a_friendship_by_whom_they_have_blocked(bool hasAsked)
    {
        using var test = new TestServer();
        var (victim, bad) = (test.Connect(), test.Connect());
        var uid = victim.Enter("阿星").User.Uid;
        var badUid = bad.Enter("坏人").User.Uid;
        victim.Join();
        // A request made before the block must vanish as well as one made after it, so the request
        // comes on either side of the block.
        if (hasAsked) Ask();
        victim.Ask<SCBlockUser>("game.user.block", new CSBlockUser { Operate = CSBlockUser.Types.Operate.Add, PlayerUid = badUid });
        var asked = victim.Hear<ImFriendRequest>("im.friend.asked");
        if (!hasAsked) Ask();
        // Leaving and joining again would bring up a request that is still waiting.
        victim.Ask<SCRoomSceneExit>("room.scene.exit", new CSRoomSceneExit());
        victim.Join();
        test.Run(0.1);
        Assert.Empty(asked);

        void Ask() => bad.Ask<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
    }

    [Fact]
    public void One_line_does_not_fill_the_park_with_new_players()
    {
        using var test = new TestServer();
        var (bad, good) = (test.Connect(), test.Connect());
        for (var i = 0; i < 5; i++) bad.Enter($"坏{i}");
        // Five new names on one connection are let in and the sixth is refused. A name that exists
        // already still works there, and so does a new one on another connection.
        Assert.Equal(
            "OBE-011", bad.Refused<SCLogin>("gateway.connector.login", new CSLogin { Version = 25, Account = "坏5", Password = "x" }));
        bad.Enter("坏1");
        good.Enter("阿星");
    }
}
