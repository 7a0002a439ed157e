/*
 * Brings two connected players into a shared activity, makes ben leave, and checks what anna
 * experiences. The constructor joins both players, and xUnit creates a new instance for each test,
 * so no park is shared between tests. The Ferris wheel test closes ben's client; the others go
 * through DisconnectOtherPlayer, which waits for the message that anna must see and then normally
 * checks that she is free again.
 */
using Client.Tests.Social;
using Facility = DefProto.Facility.Types.Type;
using VoiceRoomType = Client.VoiceRoomManager.VoiceRoomType;

namespace Client.Tests.Park;

/// <summary>Tests what happens to a player when the other one leaves during a shared activity.</summary>
public sealed class PartnerLeftTests : IDisposable
{
    private const int Wheel = 2001;
    private const int Table = 13001;
    private const int Puzzle = 11001;

    private readonly TestPark park = new();
    private readonly ParkPlayer anna;
    private readonly ParkPlayer ben;

    public PartnerLeftTests()
    {
        (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.WaitUntilTalking(park, anna, ben);
    }

    public void Dispose() => park.Dispose();

    [Fact]
    public void Player_leaves_the_voice_room_when_the_other_rider_leaves_the_Ferris_wheel()
    {
        static VoiceRoomType GetRoomType(ParkPlayer player) => player.Do(() => VoiceRoomManager.Instance.MainRoomType);

        InviteToRide(anna, ben, Facility.TferrisWheel, Wheel);
        AcceptInvitation(ben);
        // Both must be in the facility's room first. Otherwise the last wait could succeed on a
        // room type of None from before the ride.
        park.RunUntil(() => GetRoomType(anna) == VoiceRoomType.ParkFacilityRoom && GetRoomType(ben) == GetRoomType(anna));
        park.CloseClient(ben);
        park.RunUntil(() => GetRoomType(anna) == VoiceRoomType.None);
    }

    [Fact]
    public void Players_become_a_couple_even_if_one_of_them_leaves_during_the_ceremony()
    {
        Partners.GiveCoins(park, anna, 5000);
        anna.Do(() => GameService.Instance.InviteBecomeCouple(ben.Uid, anna.Uid));
        AcceptInvitation(ben);
        park.RunUntil(() => anna.Window is UICpConfirm && ben.Window is UICpConfirm);
        foreach (var player in new[] { anna, ben })
        {
            player.Do(() => ((UICpConfirm)player.Window!).ContentInput.Value = "一起");
            player.Press(((UICpConfirm)player.Window!).OnConfirmClick);
        }
        // Ben has to leave during the ceremony and not before it, so the test waits until anna is
        // in the flow and then lets five more seconds pass.
        park.RunUntil(() => anna.Self!.IsInCpFlow);
        park.Run(5);
        DisconnectOtherPlayer("ben离开了");
        Assert.True(anna.Do(() => DataManager.Instance.HasCP));
    }

    [Fact]
    public void Player_is_told_when_the_opponent_leaves_the_chessboard()
    {
        // No invitation is involved here: each player takes a seat directly, with 0 in place of an
        // invitee and the slot as the last argument.
        foreach (var (player, seat) in new[] { (anna, Gobang.WhiteSlotID), (ben, Gobang.BlackSlotID) })
            player.Do(() => GameService.Instance.OnSendCSFacilityStart(Facility.Tchessboard, Table, default, 0, seat));
        park.RunUntil(() => anna.Self!.IsInBoardView && ben.Self!.IsInBoardView);
        DisconnectOtherPlayer("ben离开了", isFreeAfterwards: false);
    }

    [Fact]
    public void Player_wins_the_duel_when_the_opponent_leaves()
    {
        anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        park.RunUntil(() => ben.Window is DuelInviteeController);
        ben.Do(() => ((DuelInviteeController)ben.Window!).Agree());
        park.RunUntil(() => anna.Self!.IsInDuel);
        park.Run(5);
        DisconnectOtherPlayer("对方认输离场，这场决斗是你赢了！");
    }

    [Fact]
    public void Gift_window_closes_when_the_recipient_leaves()
    {
        anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UISendFKGift, args: anna.See(ben)!.playerData));
        park.RunUntil(() => anna.Window is SendGiftController);
        DisconnectOtherPlayer("ben离开了");
    }

    [Fact]
    public void Invitation_closes_when_the_inviter_leaves()
    {
        // The roles are swapped, because the inviter has to be ben, the one who disconnects.
        InviteToRide(ben, anna, Facility.TferrisWheel, Wheel);
        park.RunUntil(() => anna.Window is ParkFacilityInviteeController);
        DisconnectOtherPlayer("对方取消了邀请");
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Player_is_told_when_the_other_player_leaves_before_the_puzzle_starts(bool isInviter)
    {
        // Ben leaves in both cases. With true he is the invitee, with false the inviter, and anna
        // must get the same message.
        var (inviter, invitee) = isInviter ? (anna, ben) : (ben, anna);
        InviteToRide(inviter, invitee, Facility.Tpuzzle, Puzzle);
        AcceptInvitation(invitee);
        park.RunUntil(() => invitee.Window is WaitingSelectLevel);
        park.Run(0.5);
        DisconnectOtherPlayer("对方离开了");
    }

    private static void InviteToRide(ParkPlayer inviter, ParkPlayer invitee, Facility rideType, int rideId) =>
        inviter.Do(() => GameService.Instance.OnSendCSFacilityStart(rideType, rideId, default, invitee.Uid, 0));

    /// <summary>
    /// Waits for the invitation window first, because its button can't be pressed before it exists.
    /// </summary>
    private void AcceptInvitation(ParkPlayer invitee)
    {
        park.RunUntil(() => invitee.Window is ParkFacilityInviteeController);
        invitee.Press("加入");
    }

    /// <summary>
    /// Tears down ben's game service and waits until a text in anna's world equals the message
    /// exactly. Unless isFreeAfterwards is false, it then allows five seconds for things to settle
    /// before it requires that anna has no window open, is not frozen and is in no facility.
    /// </summary>
    private void DisconnectOtherPlayer(string expectedMessage, bool isFreeAfterwards = true)
    {
        ben.Do(() => GameService.Instance.TearDown());
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == expectedMessage));
        if (!isFreeAfterwards) return;
        park.Run(5);
        Assert.Null(anna.Window);
        Assert.False(anna.Do(() => anna.Self!.IsFrozen || anna.Self.IsInFacility()));
    }
}
