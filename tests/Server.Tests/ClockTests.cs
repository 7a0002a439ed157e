/*
 * Checks that park time, and whatever depends on it, withstands a machine clock that is wrong or
 * gets changed. The first test starts a new server for each evening on one shared data folder, so
 * avatars, effects, friendship and messages have to be restored from it. The other two build
 * ParkServer directly on AdjustableTime, which can move the wall clock without letting time pass.
 * Each server is disposed at the end of its loop pass, before the next one opens the same folder.
 */
using DefProto;
using Type = DefProto.Type;

namespace Server.Tests;

public sealed class ClockTests
{
    private const int Week = 7;

    /// <param name="clockError">How far the clock is ahead on the second of four evenings, in hours.</param>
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
    public void Purchases_last_as_long_as_they_should_when_the_clock_was_wrong_for_an_evening(double clockError)
    {
        var folder = Directory.CreateTempSubdirectory();
        int[] avatarIds = [300005, 300006, 300007, 300008];
        for (var evening = 0; evening < avatarIds.Length; evening++)
        {
            // With an error of 8, the evenings start at +0, +9, +2 and +3 hours, so the third
            // begins seven hours before the second did.
            var clockTime = TestServer.DefaultTime.AddHours(evening + (evening == 1 ? clockError : 0));
            using var test = new TestServer(folder.FullName, clockTime);
            var (anna, ben) = (test.Connect(), test.Connect());
            var (login, friend) = (anna.LogIn("Anna"), ben.LogIn("Ben").User.Uid);
            var uid = login.User.Uid;
            var player = test.Park.Find(uid)!;
            anna.JoinScene();
            ben.JoinScene();

            // An effect that Ben bought on the previous evening may have at most three seconds
            // left, however far the clock jumped. An empty list passes too.
            Assert.All(player.State.Props, effect => Assert.InRange(effect.Deadline - test.Park.Clock.Milliseconds, 0, 3000));
            Assert.Equal(avatarIds[..evening], login.User.DecorateAvatars.Select(avatar => avatar.Id));
            // A wrong clock may cost an avatar up to two days, even if it was off by a year, but
            // must not add any time.
            Assert.All(login.User.DecorateAvatars, avatar => Assert.InRange(GetDaysLeft(avatar), Week - 2, Week));
            if (evening == 0)
            {
                ben.SendRequest<ImFriendAsked>("im.friend.ask", new ImAskFriend { Uid = uid });
                anna.SendRequest<ImDone>("im.friend.answer", new ImAnswerFriend { Uid = friend, Accepts = true });
            }
            else
            {
                // This is the message Ben sent after Anna's read mark on the previous evening. A
                // higher count would mean that the mark was lost.
                Assert.Equal(1, CountUnreadMessages());
            }
            anna.Link.Notify("im.message.read", new ImRead { Account = "Ben" });
            Assert.Equal(0, CountUnreadMessages());

            anna.SendRequest<SCGoodsBuy>("room.goods.buy", new CSGoodsBuy { Id = avatarIds[evening], Amount = 1, Type = Type.Erole });
            ben.SendRequest<ImSent>(
                "im.message.send", new ImSend { Account = "Anna", Kind = ImMessage.Types.Kind.Text, Text = $"{evening}" });
            ben.SendRequest<SCGoodsBuyAndUse>(
                "room.goods.use", new CSGoodsBuyAndUse { Id = 200001, Amount = 1, Type = Type.Eprops, TargetPlayerId = uid });
            if (evening < avatarIds.Length - 1) continue;

            test.Time.Advance(TimeSpan.FromDays(Week + 0.1));
            Assert.All(player.Account.User.DecorateAvatars, avatar => Assert.True(GetDaysLeft(avatar) < 0));

            double GetDaysLeft(Avatar avatar) => TimeSpan.FromMilliseconds(avatar.ValidTime - test.Park.Clock.Milliseconds).TotalDays;

            int CountUnreadMessages() =>
                anna.SendRequest<ImSessions>("im.session.list", new ImFetchSessions()).Sessions.Single(
                    session => session.Account == "Ben").Unread;
        }
        folder.Delete(recursive: true);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(-1)]
    public void Timers_in_the_park_are_not_affected_when_the_machine_clock_is_changed(int days)
    {
        var time = new AdjustableTime();
        using var park = new ParkServer(new ParkServerOptions { Time = time, Residents = 0 }, TestServer.LoadTables());
        var done = new List<string>();
        park.Clock.RunAfter(TimeSpan.FromSeconds(1), () => done.Add("soon"));
        park.Clock.RunAfter(TimeSpan.FromHours(1), () => done.Add("later"));

        // The wall clock jumps by a day although just two seconds pass. Timers that followed it
        // would run "later" too early at +1 and hold back "soon" at -1.
        time.ClockOffset = TimeSpan.FromDays(days);
        time.Elapsed = TimeSpan.FromSeconds(2);
        park.RunDueTimers();

        Assert.Equal(["soon"], done);
    }

    /// <summary>If a machine has two operating systems, its clock can be wrong by hours until a time server corrects it.</summary>
    [Theory]
    [InlineData(8)]
    [InlineData(-8)]
    public void Park_time_does_not_run_ahead_when_the_clock_is_wrong_at_each_start(int hours)
    {
        var folder = Directory.CreateTempSubdirectory();
        var times = new List<DateTimeOffset>();
        for (var start = 0; start <= 24; start += 4)
        {
            // The park starts with the wrong clock and sees the right one afterwards. With 8
            // hours, the first start reads 16:00, and the time recorded two hours later is based
            // on 10:00.
            var time = new AdjustableTime { ClockOffset = TimeSpan.FromHours(start + hours) };
            using var park = new ParkServer(
                new ParkServerOptions { Time = time, Residents = 0, DataFolder = folder.FullName }, TestServer.LoadTables());
            time.ClockOffset = TimeSpan.FromHours(start);
            time.Elapsed = TimeSpan.FromHours(2);
            times.Add(park.Clock.Now);
        }
        // The correct times are 24 hours apart. Park time may fall behind by up to 12 of them.
        Assert.InRange(times[^1] - times[0], TimeSpan.FromHours(12), TimeSpan.FromHours(24));
        folder.Delete(recursive: true);
    }

    /// <summary>
    /// Elapsed moves the timestamp and the wall clock together, as real time does, while
    /// ClockOffset moves the wall clock alone.
    /// </summary>
    private sealed class AdjustableTime : TimeProvider
    {
        public TimeSpan Elapsed { get; set; }

        public TimeSpan ClockOffset { get; set; }

        public override long TimestampFrequency => TimeSpan.TicksPerSecond;

        public override long GetTimestamp() => Elapsed.Ticks;

        public override DateTimeOffset GetUtcNow() => new DateTimeOffset(2026, 6, 1, 8, 0, 0, TimeSpan.Zero) + Elapsed + ClockOffset;
    }
}
