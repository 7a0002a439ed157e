using Client.Tests.Social;
using Facility = DefProto.Facility.Types.Type;
using VoiceRoomType = Client.VoiceRoomManager.VoiceRoomType;

namespace Client.Tests.Park;

/// <summary>Whoever stays reads why what they did together is over, and can do something else.</summary>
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
        Partners.Talk(park, anna, ben);
    }

    public void Dispose() => park.Dispose();

    /// <summary>Whoever stayed in its voice room would hear nobody else for the rest of the evening.</summary>
    [Fact]
    public void From_a_cabin()
    {
        static VoiceRoomType Room(ParkPlayer player) => player.Do(() => VoiceRoomManager.Instance.MainRoomType);

        Invite(anna, ben, Facility.TferrisWheel, Wheel);
        Accept(ben);
        park.RunUntil(() => Room(anna) == VoiceRoomType.ParkFacilityRoom && Room(ben) == Room(anna));
        park.Leave(ben);
        park.RunUntil(() => Room(anna) == VoiceRoomType.None);
    }

    [Fact]
    public void From_a_ceremony()
    {
        Partners.Give(park, anna, 5000);
        anna.Do(() => GameService.Instance.InviteBecomeCouple(ben.Uid, anna.Uid));
        Accept(ben);
        park.RunUntil(() => anna.Window is UICpConfirm && ben.Window is UICpConfirm);
        foreach (var one in new[] { anna, ben })
        {
            one.Do(() => ((UICpConfirm)one.Window!).ContentInput.Value = "一起");
            one.Press(((UICpConfirm)one.Window!).OnConfirmClick);
        }
        park.RunUntil(() => anna.Self!.IsInCpFlow);
        park.Run(5);
        Leave("ben离开了");
        Assert.True(anna.Do(() => DataManager.Instance.HasCP));
    }

    [Fact]
    public void From_a_chessboard()
    {
        foreach (var (player, seat) in new[] { (anna, Gobang.WhiteSlotID), (ben, Gobang.BlackSlotID) })
            player.Do(() => GameService.Instance.OnSendCSFacilityStart(Facility.Tchessboard, Table, default, 0, seat));
        park.RunUntil(() => anna.Self!.IsInBoardView && ben.Self!.IsInBoardView);
        Leave("ben离开了", isFree: false);
    }

    [Fact]
    public void From_a_duel()
    {
        anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        park.RunUntil(() => ben.Window is DuelInviteeController);
        ben.Do(() => ((DuelInviteeController)ben.Window!).Agree());
        park.RunUntil(() => anna.Self!.IsInDuel);
        park.Run(5);
        Leave("对方认输离场，这场决斗是你赢了！");
    }

    [Fact]
    public void With_a_gift()
    {
        anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UISendFKGift, args: anna.See(ben)!.playerData));
        park.RunUntil(() => anna.Window is SendGiftController);
        Leave("ben离开了");
    }

    [Fact]
    public void With_an_invitation()
    {
        Invite(ben, anna, Facility.TferrisWheel, Wheel);
        park.RunUntil(() => anna.Window is ParkFacilityInviteeController);
        Leave("对方取消了邀请");
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Before_a_puzzle(bool isHost)
    {
        var (host, guest) = isHost ? (anna, ben) : (ben, anna);
        Invite(host, guest, Facility.Tpuzzle, Puzzle);
        Accept(guest);
        park.RunUntil(() => guest.Window is WaitingSelectLevel);
        park.Run(0.5);
        Leave("对方离开了");
    }

    private static void Invite(ParkPlayer host, ParkPlayer guest, Facility ride, int id) =>
        host.Do(() => GameService.Instance.OnSendCSFacilityStart(ride, id, default, guest.Uid, 0));

    private void Accept(ParkPlayer guest)
    {
        park.RunUntil(() => guest.Window is ParkFacilityInviteeController);
        guest.Press("加入");
    }

    private void Leave(string told, bool isFree = true)
    {
        ben.Do(() => GameService.Instance.TearDown());
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == told));
        if (!isFree) return;
        park.Run(5);
        Assert.Null(anna.Window);
        Assert.False(anna.Do(() => anna.Self!.IsFrozen || anna.Self.IsInFacility()));
    }
}
