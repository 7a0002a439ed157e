using DefProto;
using Type = DefProto.Type;

namespace Server.Tests;

public sealed class ClockTests
{
    private const int Week = 7;

    /// <summary>
    /// The machine's clock is wrong on the second of four evenings. Whatever players buy or receive must still last for the right time.
    /// </summary>
    /// <param name="wrong">How many hours the clock is wrong.</param>
    [Theory]
    [InlineData(0)]
    [InlineData(0.1)]
    [InlineData(-0.1)]
    [InlineData(8)]
    [InlineData(-8)]
    [InlineData(10 * 24)]
    [InlineData(-10 * 24)]
    [InlineData(365 * 24)]
    [InlineData(-365 * 24)]
    public void Whatever_a_clock_shows_for_an_evening_all_that_is_kept_lasts_as_long_as_it_should(double wrong)
    {
        var folder = Directory.CreateTempSubdirectory();
        int[] looks = [300005, 300006, 300007, 300008];
        for (var evening = 0; evening < looks.Length; evening++)
        {
            var shown = TestServer.Usual.AddHours(evening + (evening == 1 ? wrong : 0));
            using var test = new TestServer(folder.FullName, shown);
            var (anna, ben) = (test.Connect(), test.Connect());
            var (login, friend) = (anna.Enter("Anna"), ben.Enter("Ben").User.Uid);
            var uid = login.User.Uid;
            var player = test.Park.Find(uid)!;
            anna.Join();
            ben.Join();

            Assert.All(player.State.Props, effect => Assert.InRange(effect.Deadline - test.Park.Clock.Milliseconds, 0, 3000));
            Assert.Equal(looks[..evening], login.User.DecorateAvatars.Select(look => look.Id));
            Assert.All(login.User.DecorateAvatars, look => Assert.InRange(DaysLeft(look), Week - 2, Week));
            if (evening == 0)
            {
                ben.Ask<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
                anna.Ask<ImDone>("im.friend.answer", new ImAnswerFriend { Uid = friend, Accepts = true });
            }
            else
            {
                Assert.Equal(1, Unread());
            }
            anna.Link.Notify("im.message.read", new ImRead { Account = "Ben" });
            Assert.Equal(0, Unread());

            anna.Ask<SCGoodsBuy>("room.goods.buy", new CSGoodsBuy { Id = looks[evening], Amount = 1, Type = Type.Erole });
            ben.Ask<ImSent>(
                "im.message.send", new ImSend { Account = "Anna", Kind = ImMessage.Types.Kind.Text, Text = $"{evening}" });
            ben.Ask<SCGoodsBuyAndUse>(
                "room.goods.use", new CSGoodsBuyAndUse { Id = 200001, Amount = 1, Type = Type.Eprops, TargetPlayerId = uid });
            if (evening < looks.Length - 1) continue;

            test.Time.Advance(TimeSpan.FromDays(Week + 0.1));
            Assert.All(player.Account.User.DecorateAvatars, look => Assert.True(DaysLeft(look) < 0));

            double DaysLeft(Avatar look) => TimeSpan.FromMilliseconds(look.ValidTime - test.Park.Clock.Milliseconds).TotalDays;

            int Unread() =>
                anna.Ask<ImSessions>("im.session.list", new ImFetchSessions()).Sessions.Single(session => session.Account == "Ben").Unread;
        }
        folder.Delete(recursive: true);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(-1)]
    public void A_machine_clock_that_is_set_neither_stops_nor_hurries_the_park(int days)
    {
        var time = new SetTime();
        using var park = new ParkServer(new ParkServerOptions { Time = time, Residents = 0 }, TestServer.LoadTables());
        var done = new List<string>();
        park.Clock.After(TimeSpan.FromSeconds(1), () => done.Add("soon"));
        park.Clock.After(TimeSpan.FromHours(1), () => done.Add("later"));

        time.Set = TimeSpan.FromDays(days);
        time.Passed = TimeSpan.FromSeconds(2);
        park.RunDueTimers();

        Assert.Equal(["soon"], done);
    }

    /// <summary>On a machine with two operating systems, the clock can be some hours wrong until a time server corrects it.</summary>
    [Theory]
    [InlineData(8)]
    [InlineData(-8)]
    public void A_clock_that_is_wrong_at_each_start_hurries_nothing(int hours)
    {
        var folder = Directory.CreateTempSubdirectory();
        var times = new List<DateTimeOffset>();
        for (var start = 0; start <= 24; start += 4)
        {
            var time = new SetTime { Set = TimeSpan.FromHours(start + hours) };
            using var park = new ParkServer(
                new ParkServerOptions { Time = time, Residents = 0, DataFolder = folder.FullName }, TestServer.LoadTables());
            time.Set = TimeSpan.FromHours(start);
            time.Passed = TimeSpan.FromHours(2);
            times.Add(park.Clock.Now);
        }
        Assert.InRange(times[^1] - times[0], TimeSpan.FromHours(12), TimeSpan.FromHours(24));
        folder.Delete(recursive: true);
    }

    private sealed class SetTime : TimeProvider
    {
        public TimeSpan Passed { get; set; }

        public TimeSpan Set { get; set; }

        public override long TimestampFrequency => TimeSpan.TicksPerSecond;

        public override long GetTimestamp() => Passed.Ticks;

        public override DateTimeOffset GetUtcNow() => new DateTimeOffset(2026, 6, 1, 8, 0, 0, TimeSpan.Zero) + Passed + Set;
    }
}
