/*
 * Checks how often residents write to players who are their friends, and that their texts vary.
 * Both tests move the time forward by hand: advancing it makes timers due, RunDueTimers runs them,
 * and DeliverMessages hands the resulting pushes to the recorded lists. The steps are needed in
 * this order, or a message would be counted late or not at all.
 */
using DefProto;

namespace Server.Tests;

public sealed class DailyMessageTests
{
    private const long FirstResidentUid = 800_001;

    /// <summary>The player has the first resident's name, so the second resident becomes their friend.</summary>
    [Fact]
    public void Player_who_never_leaves_receives_a_message_every_day()
    {
        using var test = new TestServer(residents: 12);
        var player = test.Connect();
        var uid = player.LogIn("小满").User.Uid;
        player.SendRequest<SCUserClientSave>("user.client.save", new CSUserClientSave());
        // A friend request that arrives first must not replace the resident's friendship.
        var guest = test.Connect();
        guest.LogIn("客人");
        guest.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
        player.JoinScene();
        var messages = player.RecordPushes<ImMessage>("im.message.coming");
        // Goes through three days in steps of five minutes, with a ping in each, so that the
        // player stays in contact throughout.
        for (var hours = 0d; hours < 72; hours += 1 / 12d)
        {
            test.Time.Advance(TimeSpan.FromMinutes(5));
            test.Park.RunDueTimers();
            player.SendRequest<SCPing>("gateway.connector.ping", new CSPing());
            player.Link.DeliverMessages();
        }
        Assert.All(messages, message => Assert.Equal("resident:阿福", message.Account));
        // The exact number catches both a day without a message and a day with too many.
        Assert.Equal(4, messages.Count);
    }

    /// <param name="friendCount">How many residents each player is friends with.</param>
    [Theory]
    [InlineData(1)]
    [InlineData(3)]
    public void Daily_messages_from_residents_never_repeat(int friendCount)
    {
        using var test = new TestServer();
        var messages = new Dictionary<string, List<string>> { ["Anna"] = [], ["Ben"] = [] };
        for (var visit = 0; visit <= 60; visit++)
        {
            var players = messages.Keys.ToDictionary(name => name, _ => test.Connect());
            foreach (var (name, player) in players)
            {
                player.LogIn(name);
                var heard = player.RecordPushes<ImMessage>("im.message.coming");
                player.JoinScene();
                // Friends are made on the first visit, which is left out of the messages compared
                // below.
                for (var friend = 0; visit == 0 && friend < friendCount; friend++)
                    player.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = FirstResidentUid + friend });
                for (var step = 0; step < 3; step++)
                {
                    test.Time.Advance(TimeSpan.FromSeconds(5));
                    test.Park.RunDueTimers();
                    player.Link.DeliverMessages();
                }
                // Without the name, two texts that differ just in whom they address count as the
                // same.
                if (visit > 0) messages[name].AddRange(heard.Select(letter => letter.Text.Replace(name, "")));
            }
            foreach (var player in players.Values) player.Link.Dispose();
            test.Time.Advance(TimeSpan.FromHours(12));
            test.Park.RunDueTimers();
        }
        // Sixty visits, twelve hours apart, cover thirty days. One message a day is expected, not
        // one per visit, and having three friends must not triple it.
        Assert.Equal(30, messages["Anna"].Count);
        Assert.All(messages.Values, own => Assert.Equal(own.Count, own.Distinct().Count()));
        // Neighbouring messages must also begin differently, judged by their first six characters.
        Assert.All(messages.Values, own => Assert.DoesNotContain(own.Zip(own.Skip(1)), pair => pair.First[..6] == pair.Second[..6]));
        Assert.DoesNotContain(messages["Anna"].Zip(messages["Ben"]), pair => pair.First == pair.Second);
    }
}
