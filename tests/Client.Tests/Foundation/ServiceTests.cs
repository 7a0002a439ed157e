/*
 * Runs the client's services in a TestClient, whose time moves on through Run, and checks what
 * they did and in which order. Most callbacks write a word into the shared list of calls, which
 * the test then compares as a whole. Errors that a service catches are taken from the client with
 * TakeErrors. The test framework creates a new object for each test, so the client and the list
 * always start fresh, and Dispose ends the client.
 */
using System.Collections;
using System.Numerics;
using SimpleTweenFramework;

namespace Client.Tests;

/// <summary>Tests the client's basic services, such as timers, events, tweens, sounds and error reports.</summary>
public sealed class ServiceTests : IDisposable
{
    private readonly TestClient client = new();
    private readonly List<string> calls = [];

    public void Dispose() => client.Dispose();

    [Fact]
    public void Repeating_timer_runs_in_game_time_until_it_is_stopped()
    {
        var timers = TimerScheduler.Instance;
        var repeated = 0;
        // This timer fails before the other one is first due. Its error must be logged, but must
        // not stop the other timer.
        timers.DelayCall(10, () => throw new InvalidOperationException("broken"));
        repeated = timers.RepeatCall(100, () =>
        {
            calls.Add("again");
            // The timer stops itself from within its own callback. The variable is set by then,
            // because the first call comes only after 100 milliseconds.
            if (calls.Count == 2) timers.StopTimer(repeated);
        });
        // Game time stands still at scale 0, so a whole second passes without a call.
        client.World.Time.Scale = 0;
        client.Run(1);
        Assert.Empty(calls);
        client.World.Time.Scale = 1;
        // After 150 milliseconds of game time only the call at 100 is due. The next second would
        // have room for ten more, but the timer ends with its second call.
        client.Run(0.15);
        Assert.Single(calls);
        client.Run(1);
        Assert.Equal(2, calls.Count);
        Assert.False(timers.IsTimerActive(repeated));
        Assert.StartsWith("TimerScheduler Callback Execute Failure : ", Assert.Single(client.TakeErrors()));
    }

    [Fact]
    public void Due_timers_fire_in_order_within_one_frame()
    {
        var timers = TimerScheduler.Instance;
        var stopped = 0;
        timers.DelayCall(9, () => calls.Add("9"));
        timers.DelayCall(5, () =>
        {
            calls.Add("5");
            // Stops a timer that is due in the same frame but hasn't fired yet, so its callback
            // must be skipped.
            timers.StopTimer(stopped);
            timers.DelayCall(0, () => calls.Add("0"));
            timers.CallInNextFrame(() => calls.Add("next"));
        });
        stopped = timers.DelayCall(8, () => calls.Add("stopped"));
        timers.DelayCall(5, () => calls.Add("5 too"));
        client.Run();
        // Timers fire by due time, and those with equal times in the order of their creation. A
        // call with delay 0 that is added meanwhile still runs in this frame, after those already
        // due, while CallInNextFrame waits.
        Assert.Equal(["5", "5 too", "9", "0"], calls);
        client.Run();
        Assert.Equal("next", calls[^1]);
    }

    [Fact]
    public void Destroyed_component_receives_no_more_events()
    {
        var listeners = new[]
        {
            new SceneObject("stays").Add<Listener>(), new SceneObject("ends").Add<Listener>(),
            new SceneObject("listens again").Add<Listener>()
        };
        foreach (var listener in listeners) listener.StartCountingEvents();
        listeners[1].Destroy();
        // The third listener is removed and added again, so it must count one event: 0 would mean
        // that the removal still has an effect, 2 that it did nothing.
        EventDispatcher.RemoveListenersOf(listeners[2]);
        listeners[2].StartCountingEvents();
        client.Run();
        EventDispatcher.Instance.DispatchEvent(EventType.SyncServerTime);
        Assert.Equal([1, 0, 1], listeners.Select(listener => listener.EventCount));
    }

    [Fact]
    public void Event_still_reaches_listeners_that_are_removed_while_it_is_sent()
    {
        var events = EventDispatcher.Instance;
        Callback<int> second = number => calls.Add($"second {number}");
        // Declared before it is assigned, because the lambda has to name itself in order to be
        // removed.
        Callback<int> first = null!;
        first = number =>
        {
            calls.Add($"first {number}");
            events.RemoveListener(EventType.MoneyChanged, first);
            events.RemoveListener(EventType.MoneyChanged, second);
        };
        events.AddListener(EventType.MoneyChanged, first);
        events.AddListener(EventType.MoneyChanged, second);
        events.AddListener(EventType.MoneyChanged, second);
        // The argument's type must match exactly: neither a long nor a missing argument reaches
        // listeners that take an int.
        events.DispatchEvent(EventType.MoneyChanged, 1L);
        events.DispatchEvent(EventType.MoneyChanged);
        events.DispatchEvent(EventType.MoneyChanged, 1);
        events.DispatchEvent(EventType.MoneyChanged, 2);
        // While 1 is being sent, first removes itself and one of the two entries of second, yet
        // all three are still called. For 2, one entry of second is left.
        Assert.Equal(["first 1", "second 1", "second 1", "second 2"], calls);
        // An event that has listeners with an int refuses one without arguments. Once the last of
        // them is removed, the event can take another kind.
        Assert.Throws<ArgumentException>(() => events.AddListener(EventType.MoneyChanged, () => { }));
        events.RemoveListener(EventType.MoneyChanged, second);
        events.AddListener(EventType.MoneyChanged, () => calls.Add("none"));
        events.DispatchEvent(EventType.MoneyChanged);
        Assert.Equal("none", calls[^1]);
    }

    [Fact]
    public void Routine_can_be_paused_or_replaced_by_name()
    {
        var owner = new SceneObject("owner");
        FrameRoutineMgr.StartRoutine(Count("a"), "name", owner);
        client.Run();
        FrameRoutineMgr.SuspendRoutine("name");
        client.Run(0.1);
        // The start and one run give two steps. The 0.1 seconds while the routine is suspended add
        // none.
        Assert.Equal(["a0", "a1"], calls);
        FrameRoutineMgr.ResumeRoutine("name");
        FrameRoutineMgr.StartRoutine(Count("b"), "name", owner);
        // Starting a routine under a name in use logs an error, but the new routine still takes
        // the place of the old one, which never gets to a2.
        Assert.Equal(["name, 失败!"], client.TakeErrors());
        client.Run();
        Assert.Equal(["a0", "a1", "b0", "b1"], calls);
        Assert.True(FrameRoutineMgr.HasRoutine("name"));
        owner.Destroy();
        client.Run();
        client.Run();
        Assert.False(FrameRoutineMgr.HasRoutine("name"));

        IEnumerator Count(string name)
        {
            // The loop has no end, so only the destruction of the owner can make the routine
            // disappear.
            for (var i = 0; ; i++)
            {
                calls.Add(name + i);
                yield return null;
            }
        }
    }

    [Fact]
    public void Every_tween_curve_goes_from_0_to_1()
    {
        foreach (var type in Enum.GetValues<TweenType>())
        {
            Assert.Equal(0, SimpleTweenData.FixedRatio(type, 0), 1e-5);
            Assert.Equal(1, SimpleTweenData.FixedRatio(type, 1), 1e-5);
        }
        // Values in the middle tell the curves apart, as all of them share the ends. Here it is 1
        // - 0.5 * 0.5 = 0.75.
        Assert.Equal(0.75f, SimpleTweenData.FixedRatio(TweenType.EaseOutQuad, 0.5f));
        // This curve first swings back below 0: 2.70158 * 0.125 - 1.70158 * 0.25 = -0.0877.
        Assert.Equal(-0.0877f, SimpleTweenData.FixedRatio(TweenType.EaseInBack, 0.5f), 1e-4);
        Assert.Equal(0.765625f, SimpleTweenData.FixedRatio(TweenType.EaseOutBounce, 0.5f), 1e-5);
        // The curve overshoots its end: 1 + 2^-5 * sin(510°) = 1 + 0.03125 * 0.5.
        Assert.Equal(1.015625f, SimpleTweenData.FixedRatio(TweenType.EaseOutElastic, 0.5f), 1e-5);
    }

    [Fact]
    public void Tween_reaches_a_moving_target_before_it_completes()
    {
        var (brick, player) = (new SceneObject("brick"), new SceneObject("player"));
        SimpleTween.Instance.FollowTarget(brick.Transform, player.Transform, 0.25f).SetOnComplete(() => calls.Add("there"));
        var stopped = SimpleTween.Instance.Move(player.Transform, new Vector3(9, 0, 0), 1);
        client.Run(0.1);
        SimpleTween.Instance.StopTween(stopped.Id);
        // The target jumps in the middle of the tween. After 0.25 seconds in all, the brick must
        // be at the new place and not where the player was at the start.
        player.Transform.Position = new Vector3(4, 0, 0);
        client.Run(0.15);
        Assert.Equal(4, brick.Transform.Position.X, 1e-3);
        // The callback comes only in a frame after the arrival, so that the brick is seen at its
        // target first.
        Assert.Empty(calls);
        client.Run(0.03);
        Assert.Equal(["there"], calls);
        Assert.Equal(4, player.Transform.Position.X);
    }

    [Fact]
    public void Sounds_play_at_the_same_time_and_can_be_stopped_by_path()
    {
        foreach (var name in new[] { "a", "b" })
            client.AddFile($"Assets/Test/{name}.wav", "<sound><tone length='0.5' from='440'/></sound>");
        var sounds = SoundManager.Instance;
        sounds.PlayEffectMusic("Assets/Test/missing.wav");
        sounds.PlayEffectMusic("Assets/Test/a.wav");
        sounds.PlayEffectMusic("Assets/Test/a.wav", loop: true, 0.5f, 10, new Vector3(5, 0, 0));
        // The missing file takes up no source. The second sound has volume 0.5, halved again at 5
        // of 10 units: 0.25.
        Assert.Equal([1, 0.25f], client.World.Sounds.PlayingSources.Select(sound => sound.HeardVolume));
        client.Run(0.6);
        sounds.PlayEffectMusic("Assets/Test/b.wav");
        // The first sound ended after 0.5 seconds, so its channel is reused and renamed for b,
        // while the looping one keeps playing. No third channel is created.
        Assert.Equal(["Assets/Test/b.wav", "Assets/Test/a.wav"], sounds.Object.Children.Select(channel => channel.Name));
        sounds.StopEffectMusic("Assets/Test/a.wav");
        Assert.Equal("Assets/Test/b.wav", Assert.Single(client.World.Sounds.PlayingSources).Object.Name);
    }

    [Fact]
    public void Server_clock_runs_in_real_time_after_it_is_synchronized()
    {
        Assert.Equal(TimeUtil.GetLocalTimeStampToMilliseconds(), TimeUtil.GetServerTimeStampToMilliseconds_FromCache());
        TimeUtil.SyncServerMilliseconds(1_700_000_000_000, World.Current.Time.RealNow);
        client.World.Time.Scale = 5;
        client.Run(1.5);
        // The clock must gain 1500 milliseconds. If it followed game time at scale 5, it would
        // gain 7500.
        Assert.InRange(TimeUtil.GetServerTimeStampToMilliseconds_FromCache(), 1_700_000_001_499, 1_700_000_001_501);
    }

    [Fact]
    public void Error_on_another_thread_is_reported_only_once()
    {
        PlatformCompatManager.Instance.Init();
        GlobalLogException.Instance.Init();
        // The second Init must not register the handler again, or the error would be reported
        // twice.
        GlobalLogException.Instance.Init();
        LogUtil.LogDebug("fine");
        client.World.Log.Warning("hm");
        var foreign = new Thread(() => client.World.Log.Error("broken"));
        // Without the flow of the execution context, the thread starts without the async-local
        // state of the test, like a thread foreign to the client.
        using (ExecutionContext.SuppressFlow()) foreign.Start();
        foreign.Join();
        client.Run();
        // The report may arrive later than the run ends, so the test waits for it before it
        // switches off the reporting.
        Patience.WaitUntil(() => !client.HostApp.Reports.IsEmpty);
        GlobalLogException.Clear();
        client.World.Log.Error("later");
        client.Run();
        Assert.Equal(["broken", "later"], client.TakeErrors());
        // Neither the debug message, the warning nor the error after Clear is reported, although
        // both errors are in the log.
        var (name, fields) = Assert.Single(client.HostApp.Reports);
        Assert.Equal("ob_log_error", name);
        Assert.Equal("broken", fields["msg"]);
        Assert.False(fields.ContainsKey("extra_info"));
    }

    [Fact]
    public void Main_thread_worker_runs_tasks_in_order_even_when_one_fails()
    {
        var worker = new MainThreadWorker();
        worker.RunOnMainThread(() => calls.Add("early"));
        worker.Start();
        worker.RunOnMainThread(() => calls.Add("here"));
        var other = new Thread(() =>
        {
            worker.RunOnMainThread(() => throw new InvalidOperationException());
            worker.RunOnMainThread(() => worker.RunOnMainThread(() => calls.Add("there")));
        });
        other.Start();
        other.Join();
        // Only the task given on the starting thread after Start runs at once. The one from before
        // Start and those of the other thread wait for Update.
        Assert.Equal(["here"], calls);
        worker.Update();
        worker.Update();
        // The failing task is logged and doesn't hold up the next one, whose inner task is
        // requested during an Update. The second Update must not repeat anything.
        Assert.Equal(["here", "early", "there"], calls);
        Assert.Contains(nameof(InvalidOperationException), Assert.Single(client.TakeErrors()));
    }

    private sealed class Listener : Component
    {
        public int EventCount { get; private set; }

        /// <summary>
        /// Registers a method of this object instead of a lambda, so the delegate's target is the
        /// component itself.
        /// </summary>
        public void StartCountingEvents() => EventDispatcher.Instance.AddListener(EventType.SyncServerTime, CountEvent);

        private void CountEvent() => EventCount++;
    }
}
