using Client.Tests.Social;
using DefProto;
using ChatType = DefProto.CSSceneChat.Types.Type;

namespace Client.Tests.Wandering;

/// <summary>
/// Simulates ten friends in one household who chat, send gifts, swing hammers and play as fast as they can. Some connections are slow, and
/// one of them stalls now and then.
/// </summary>
internal sealed class BusyPlayers
{
    private const int Friends = 10;
    private const double FrameRate = 20;
    private const double LongestGap = 25;
    private const int Hammer = 200001;
    private const int Flower = 100001;

    private const int Duel = 9;
    private const int Ride = 10;

    /// <summary>
    /// Errors that can happen to friends: the other player is busy, or a conversation or duel has ended before a late request arrived.
    /// </summary>
    private static readonly string[] Natural = ["OBE-103", "OBE-105", "OBE-311", "OBE-620"];

    private static readonly string[] Names = ["anna", "ben", "cleo", "dora", "emil", "finn", "gina", "hugo", "ida", "jan"];

    private readonly Random random;
    private readonly TestPark park;
    private readonly List<ParkPlayer> friends;
    private readonly List<string> faults = [];
    private readonly HashSet<string> said = [];
    private readonly HashSet<string> read = [];

    /// <summary>What the player with the stalled connection has already tried. They can't do it again before the server answers.</summary>
    private readonly HashSet<int> resting = [];
    private ParkPlayer? silent;

    private BusyPlayers(int seed)
    {
        random = new Random(seed);
        park = new TestPark(residents: 0, seed, FrameRate) { Address = "192.168.1.20" };
        park.Server.Refused += (player, route, refusal) =>
        {
            if (!Natural.Contains(refusal.Code)) faults.Add($"{player?.Name} {route}: {refusal.Code} {refusal.Message}");
        };
        friends = [.. Names.Select((name, place) => park.Join(name, delay: 0.05 + 0.35 * place / Friends))];
        foreach (var friend in friends) Partners.Give(park, friend, 1_000_000);
        park.Lived += Listen;
    }

    /// <summary>Lets the friends play for some minutes.</summary>
    /// <returns>Everything that the server refused, and every message that was lost.</returns>
    public static List<string> Spend(int seed, double minutes)
    {
        var party = new BusyPlayers(seed);
        using var park = party.park;
        party.Befriend();
        for (var second = 0; second < minutes * 60; second++)
        {
            if (second % 60 == 20) party.Cut(party.friends[party.random.Next(1, Friends)]);
            if (second % 60 == 20 + LongestGap) party.silent = null;
            foreach (var friend in party.friends) party.Act(friend);
            park.Run(1);
        }
        park.Run(LongestGap);
        foreach (var one in party.friends)
            foreach (var other in party.friends)
                party.read.UnionWith(
                    park.Server.Accounts.GetMessages(one.Uid, other.Uid, 0, int.MaxValue).Select(letter => letter.Message.Text));
        party.faults.AddRange(party.said.Except(party.read).Select(line => $"nobody reads \"{line}\""));
        return party.faults;
    }

    /// <summary>Makes all players friends. Each one sends a request to all others, and accepts every request.</summary>
    private void Befriend()
    {
        foreach (var friend in friends)
            foreach (var other in friends.Where(other => other != friend)) friend.Do(() => ImManager.Instance.Meet(other.Uid));
        for (var i = 0; i < 60 && friends.Any(friend => CountFriends(friend) < Friends - 1); i++)
        {
            park.Run(1);
            foreach (var friend in friends)
            {
                var yes = friend.Do(
                    () => friend.World.FindAll<UIMsgSecondaryBtnItem>().FirstOrDefault(item => item.m_BtnTxt.Value == "接受"));
                if (yes is not null) friend.Press(yes.OnBtnClick);
            }
        }
        foreach (var friend in friends)
        {
            if (CountFriends(friend) < Friends - 1) faults.Add($"{friend.Uid} has {CountFriends(friend)} friends");
            friend.Do(() => UIManager.Instance.ClearPopUpWindows());
        }
    }

    private int CountFriends(ParkPlayer player) =>
        park.Server.Accounts.Load<Dictionary<long, Server.Contact>>(player.Uid, "friends")?.Values.Count(contact => contact.IsFriend) ?? 0;

    private void Cut(ParkPlayer friend)
    {
        silent = friend;
        resting.Clear();
        friend.Road!.Cut(LongestGap);
    }

    private void Act(ParkPlayer friend)
    {
        var other = friends[random.Next(Friends)];
        if (friend.Window is DuelInviteeController challenge) friend.Do(challenge.Agree);
        if (friend.Window is ParkFacilityInviteeController invitation)
            friend.Do(() => invitation.Object.GetAllBelow<ParkFacilityInviteeItemController>().FirstOrDefault()?.OnClickJoin());
        var deed = random.Next(12);
        if (other == friend || friend == silent && deed is Duel or Ride && !resting.Add(deed)) return;
        switch (deed)
        {
            case < 5:
                friend.Do(() => GameService.Instance.SendCSSceneChat(Note("says"), ChatType.Scene));
                break;
            case < 7:
                friend.Do(() => ImManager.Instance.SendIMMessage(Names[friends.IndexOf(other)], Note("writes"), flag: said.Count));
                break;
            case 7:
                friend.Do(() => GameService.Instance.GoodsBuyAndUse(Flower, 1, other.Uid, DefProto.Type.Egift, null));
                break;
            case 8:
                friend.Do(() => PropsManager.Instance.UseProp(Hammer, 1, other.Uid));
                break;
            case Duel:
                friend.Do(() => DuelDataManager.Instance.InvitePlayerDuel(other.Uid));
                break;
            case Ride:
                friend.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.TferrisWheel, 2001, default, other.Uid, 0));
                break;
            default:
                friend.Hand.Press(Key.F);
                break;
        }

        string Note(string how)
        {
            var line = $"{Names[friends.IndexOf(friend)]} {how} {said.Count}";
            said.Add(line);
            return line;
        }
    }

    /// <summary>Remembers all chat messages that the first player reads. This player has a good connection.</summary>
    private void Listen() => friends[0].Do(() =>
    {
        var chat = WorldChatDataManager.Instance;
        for (var i = chat.GetWorldChatCount(ChatType.Scene) - 1; i >= 0
            && read.Add(chat.GetWorldChatData(ChatType.Scene, i)!.Text); i--) { }
    });
}
