/*
 * Puts ten clients under load in one park and reports refusals that aren't expected and chat lines
 * that nobody received. FindProblems first makes everyone friends, then lets each friend act once
 * per simulated second, while one connection per minute is interrupted. CreateMessage records each
 * line in sentMessages. Lines seen by the first client and letters stored on the server go into
 * readMessages, and the difference between the two sets is what got lost.
 */
using Client.Tests.Social;
using DefProto;
using ChatType = DefProto.CSSceneChat.Types.Type;

namespace Client.Tests.Wandering;

/// <summary>Simulates ten friends from one household who play, chat and send gifts as fast as they can.</summary>
internal sealed class BusyPlayers
{
    private const int FriendCount = 10;
    private const double FrameRate = 20;
    /// <summary>
    /// Must be a whole number below 40, because FindProblems compares second % 60 with 20 plus this
    /// value to end the stall.
    /// </summary>
    private const double StallSeconds = 25;
    private const int Hammer = 200001;
    private const int Flower = 100001;

    /// <summary>
    /// Duel and Ride are cases of the switch in ActRandomly, so they must stay below 12 and apart
    /// from its other numbers.
    /// </summary>
    private const int Duel = 9;
    private const int Ride = 10;

    /// <summary>Refusals that are normal among friends, for example because the other player is busy.</summary>
    private static readonly string[] ExpectedErrors = ["OBE-103", "OBE-105", "OBE-311", "OBE-620"];

    /// <summary>
    /// Has FriendCount entries in the same order as friends, because the code looks up names by a
    /// friend's index.
    /// </summary>
    private static readonly string[] Names = ["anna", "ben", "cleo", "dora", "emil", "finn", "gina", "hugo", "ida", "jan"];

    private readonly Random random;
    private readonly TestPark park;
    private readonly List<ParkPlayer> friends;
    private readonly List<string> faults = [];
    private readonly HashSet<string> sentMessages = [];
    private readonly HashSet<string> readMessages = [];

    /// <summary>What the player with the interrupted connection has already requested: a duel, a ride or both.</summary>
    private readonly HashSet<int> pendingActions = [];
    private ParkPlayer? stalledFriend;

    private BusyPlayers(int seed)
    {
        random = new Random(seed);
        // The address is set before anyone joins, so the server treats all friends as network
        // players who share one address.
        park = new TestPark(residents: 0, seed, FrameRate) { PlayerAddress = "192.168.1.20" };
        park.Server.Refused += (player, route, refusal) =>
        {
            if (!ExpectedErrors.Contains(refusal.Code)) faults.Add($"{player?.Name} {route}: {refusal.Code} {refusal.Message}");
        };
        // Delays grow from 0.05 seconds for the first friend to 0.365 for the last. They must stay
        // above zero, or there is no Connection to interrupt.
        friends = [.. Names.Select((name, place) => park.Join(name, delay: 0.05 + 0.35 * place / FriendCount))];
        foreach (var friend in friends) Partners.GiveCoins(park, friend, 1_000_000);
        // Subscribed only now, because the handler needs friends, which isn't assigned while the
        // joins above run frames.
        park.FrameFinished += RememberReadMessages;
    }

    /// <summary>Lets the friends play for a number of minutes. Returns unexpected refusals and lost messages.</summary>
    public static List<string> FindProblems(int seed, double minutes)
    {
        var players = new BusyPlayers(seed);
        using var park = players.park;
        players.MakeAllFriends();
        for (var second = 0; second < minutes * 60; second++)
        {
            // The stall lasts from second 20 to 45 of each minute. Index 0 is left out, because
            // that client collects the scene chat.
            if (second % 60 == 20) players.StallConnection(players.friends[players.random.Next(1, FriendCount)]);
            if (second % 60 == 20 + StallSeconds) players.stalledFriend = null;
            foreach (var friend in players.friends) players.ActRandomly(friend);
            park.Run(1);
        }
        // Lets delayed messages arrive. After half a minute of play, for example, an interruption
        // from second 20 would still have 15 seconds to go.
        park.Run(StallSeconds);
        // Private messages are read from the server's accounts, since RememberReadMessages sees
        // only the scene chat.
        foreach (var receiver in players.friends)
            foreach (var sender in players.friends)
                players.readMessages.UnionWith(
                    park.Server.Accounts.GetMessages(receiver.Uid, sender.Uid, 0, int.MaxValue).Select(letter => letter.Message.Text));
        players.faults.AddRange(players.sentMessages.Except(players.readMessages).Select(line => $"nobody reads \"{line}\""));
        return players.faults;
    }

    private void MakeAllFriends()
    {
        foreach (var friend in friends)
            foreach (var other in friends.Where(other => other != friend)) friend.Do(() => ImManager.Instance.Meet(other.Uid));
        // Waits up to 60 seconds, in which each friend accepts at most one request per second.
        for (var i = 0; i < 60 && friends.Any(friend => CountFriends(friend) < FriendCount - 1); i++)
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
            if (CountFriends(friend) < FriendCount - 1) faults.Add($"{friend.Uid} has {CountFriends(friend)} friends");
            friend.Do(() => UIManager.Instance.ClearPopUpWindows());
        }
    }

    /// <summary>
    /// Counts on the server, not in the client. Without a stored contact list, the result is 0.
    /// </summary>
    private int CountFriends(ParkPlayer player) =>
        park.Server.Accounts.Load<Dictionary<long, Server.Contact>>(player.Uid, "friends")?.Values.Count(contact => contact.IsFriend) ?? 0;

    private void StallConnection(ParkPlayer friend)
    {
        stalledFriend = friend;
        pendingActions.Clear();
        friend.Connection!.Interrupt(StallSeconds);
    }

    private void ActRandomly(ParkPlayer friend)
    {
        var other = friends[random.Next(FriendCount)];
        // Invitations are answered before the check below, so a friend whose own turn is skipped
        // still reacts to others.
        if (friend.Window is DuelInviteeController challenge) friend.Do(challenge.Agree);
        if (friend.Window is ParkFacilityInviteeController invitation)
            friend.Do(() => invitation.Object.GetAllBelow<ParkFacilityInviteeItemController>().FirstOrDefault()?.OnClickJoin());
        var action = random.Next(12);
        // A turn is skipped if the friend has drawn themselves. During a stall, Add returns false
        // for a second duel or ride, so each is requested only once.
        if (other == friend || friend == stalledFriend && action is Duel or Ride && !pendingActions.Add(action)) return;
        switch (action)
        {
            case < 5:
                friend.Do(() => GameService.Instance.SendCSSceneChat(CreateMessage("says"), ChatType.Scene));
                break;
            case < 7:
                // CreateMessage runs before the last argument is evaluated, so the message
                // numbered 7 gets the temporary ID 8.
                friend.Do(() => ImManager.Instance.SendIMMessage(
                    Names[friends.IndexOf(other)], CreateMessage("writes"), temporaryId: sentMessages.Count));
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

        string CreateMessage(string verb)
        {
            // The count grows with each line, which makes every text unique. Both the comparison
            // of the sets and the early stop in RememberReadMessages rely on that.
            var line = $"{Names[friends.IndexOf(friend)]} {verb} {sentMessages.Count}";
            sentMessages.Add(line);
            return line;
        }
    }

    /// <summary>Records the chat messages that reach the first player, whose connection is never interrupted.</summary>
    private void RememberReadMessages() => friends[0].Do(() =>
    {
        // Goes from the newest line backwards and stops at the first known one, so each frame
        // handles only new lines.
        var chat = WorldChatDataManager.Instance;
        for (var i = chat.GetWorldChatCount(ChatType.Scene) - 1; i >= 0
            && readMessages.Add(chat.GetWorldChatData(ChatType.Scene, i)!.Text); i--) { }
    });
}
