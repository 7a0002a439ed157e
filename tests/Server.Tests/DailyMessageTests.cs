using DefProto;

namespace Server.Tests;

public sealed class DailyMessageTests
{
    private const long FirstResident = 800_001;

    /// <summary>
    /// The player has the same name as the resident who usually welcomes new players, so the next resident writes to them.
    /// </summary>
    [Fact]
    public void Who_stays_for_days_gets_a_letter_each_day()
    {
        using var test = new TestServer(residents: 12);
        var player = test.Connect();
        player.Enter("小满");
        player.Ask<SCUserClientSave>("user.client.save", new CSUserClientSave());
        player.Join();
        var heard = player.Hear<ImMessage>("im.message.coming");
        for (var hours = 0d; hours < 72; hours += 1 / 12d)
        {
            test.Time.Advance(TimeSpan.FromMinutes(5));
            test.Park.RunDueTimers();
            player.Ask<SCPing>("gateway.connector.ping", new CSPing());
            player.Link.Deliver();
        }
        Assert.All(heard, letter => Assert.Equal("resident:阿福", letter.Account));
        Assert.Equal(4, heard.Count);
    }

    /// <summary>Two players visit the park twice a day for a month.</summary>
    /// <param name="friends">How many residents each player is friends with.</param>
    [Theory]
    [InlineData(1)]
    [InlineData(3)]
    public void Each_day_brings_a_letter_that_nobody_has_read_yet(int friends)
    {
        using var test = new TestServer();
        var letters = new Dictionary<string, List<string>> { ["Anna"] = [], ["Ben"] = [] };
        for (var visit = 0; visit <= 60; visit++)
        {
            var players = letters.Keys.ToDictionary(name => name, _ => test.Connect());
            foreach (var (name, player) in players)
            {
                player.Enter(name);
                var heard = player.Hear<ImMessage>("im.message.coming");
                player.Join();
                for (var friend = 0; visit == 0 && friend < friends; friend++)
                    player.Ask<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = FirstResident + friend });
                for (var step = 0; step < 3; step++)
                {
                    test.Time.Advance(TimeSpan.FromSeconds(5));
                    test.Park.RunDueTimers();
                    player.Link.Deliver();
                }
                if (visit > 0) letters[name].AddRange(heard.Select(letter => letter.Text.Replace(name, "")));
            }
            foreach (var player in players.Values) player.Link.Dispose();
            test.Time.Advance(TimeSpan.FromHours(12));
            test.Park.RunDueTimers();
        }
        Assert.Equal(30, letters["Anna"].Count);
        Assert.All(letters.Values, own => Assert.Equal(own.Count, own.Distinct().Count()));
        Assert.All(letters.Values, own => Assert.DoesNotContain(own.Zip(own.Skip(1)), pair => pair.First[..6] == pair.Second[..6]));
        Assert.DoesNotContain(letters["Anna"].Zip(letters["Ben"]), pair => pair.First == pair.Second);
    }
}
