using System.Collections;
using System.Numerics;
using SimpleTweenFramework;

namespace Client.Tests;

/// <summary>Tests the client's basic services, such as timers, events, tweens, sounds and error reports.</summary>
public sealed class ServiceTests : IDisposable
{
    private readonly TestClient client = new();
    private readonly List<string> told = [];

    public void Dispose() => client.Dispose();

    [Fact]
    public void Repeated_timer_runs_in_game_time_until_it_stops_itself()
    {
        var timers = TimerScheduler.Instance;
        var repeated = 0;
        timers.DelayCall(10, () => throw new InvalidOperationException("broken"));
        repeated = timers.RepeatCall(100, () =>
        {
            told.Add("again");
            if (told.Count == 2) timers.StopTimer(repeated);
        });
        client.World.Time.Scale = 0;
        client.Run(1);
        Assert.Empty(told);
        client.World.Time.Scale = 1;
        client.Run(0.15);
        Assert.Single(told);
        client.Run(1);
        Assert.Equal(2, told.Count);
        Assert.False(timers.IsTimerActive(repeated));
        Assert.StartsWith("TimerScheduler Callback Execute Failure : ", Assert.Single(client.TakeErrors()));
    }

    [Fact]
    public void Due_timers_fire_in_order_within_one_frame()
    {
        var timers = TimerScheduler.Instance;
        var stopped = 0;
        timers.DelayCall(9, () => told.Add("9"));
        timers.DelayCall(5, () =>
        {
            told.Add("5");
            timers.StopTimer(stopped);
            timers.DelayCall(0, () => told.Add("0"));
            timers.CallInNextFrame(() => told.Add("next"));
        });
        stopped = timers.DelayCall(8, () => told.Add("stopped"));
        timers.DelayCall(5, () => told.Add("5 too"));
        client.Run();
        Assert.Equal(["5", "5 too", "9", "0"], told);
        client.Run();
        Assert.Equal("next", told[^1]);
    }

    [Fact]
    public void Who_has_ended_hears_nothing_any_more()
    {
        var listeners = new[]
        {
            new SceneObject("stays").Add<Listener>(), new SceneObject("ends").Add<Listener>(),
            new SceneObject("listens again").Add<Listener>()
        };
        foreach (var listener in listeners) listener.Listen();
        listeners[1].Destroy();
        EventDispatcher.Forget(listeners[2]);
        listeners[2].Listen();
        client.Run();
        EventDispatcher.Instance.DispatchEvent(EventType.SyncServerTime);
        Assert.Equal([1, 0, 1], listeners.Select(listener => listener.Heard));
    }

    [Fact]
    public void Event_reaches_those_who_listened_when_it_began()
    {
        var events = EventDispatcher.Instance;
        Callback<int> second = number => told.Add($"second {number}");
        Callback<int> first = null!;
        first = number =>
        {
            told.Add($"first {number}");
            events.RemoveListener(EventType.MoneyChanged, first);
            events.RemoveListener(EventType.MoneyChanged, second);
        };
        events.AddListener(EventType.MoneyChanged, first);
        events.AddListener(EventType.MoneyChanged, second);
        events.AddListener(EventType.MoneyChanged, second);
        events.DispatchEvent(EventType.MoneyChanged, 1L);
        events.DispatchEvent(EventType.MoneyChanged);
        events.DispatchEvent(EventType.MoneyChanged, 1);
        events.DispatchEvent(EventType.MoneyChanged, 2);
        Assert.Equal(["first 1", "second 1", "second 1", "second 2"], told);
        Assert.Throws<ArgumentException>(() => events.AddListener(EventType.MoneyChanged, () => { }));
        events.RemoveListener(EventType.MoneyChanged, second);
        events.AddListener(EventType.MoneyChanged, () => told.Add("none"));
        events.DispatchEvent(EventType.MoneyChanged);
        Assert.Equal("none", told[^1]);
    }

    [Fact]
    public void Named_routines_can_be_held_replaced_and_end_with_their_owner()
    {
        var owner = new SceneObject("owner");
        FrameRoutineMgr.StartRoutine(Count("a"), "name", owner);
        client.Run();
        FrameRoutineMgr.SuspendRoutine("name");
        client.Run(0.1);
        Assert.Equal(["a0", "a1"], told);
        FrameRoutineMgr.ResumeRoutine("name");
        FrameRoutineMgr.StartRoutine(Count("b"), "name", owner);
        Assert.Equal(["name, 失败!"], client.TakeErrors());
        client.Run();
        Assert.Equal(["a0", "a1", "b0", "b1"], told);
        Assert.True(FrameRoutineMgr.HasRoutine("name"));
        owner.Destroy();
        client.Run();
        client.Run();
        Assert.False(FrameRoutineMgr.HasRoutine("name"));

        IEnumerator Count(string name)
        {
            for (var i = 0; ; i++)
            {
                told.Add(name + i);
                yield return null;
            }
        }
    }

    [Fact]
    public void Every_curve_leads_from_start_to_end()
    {
        foreach (var type in Enum.GetValues<TweenType>())
        {
            Assert.Equal(0, SimpleTweenData.FixedRatio(type, 0), 1e-5);
            Assert.Equal(1, SimpleTweenData.FixedRatio(type, 1), 1e-5);
        }
        Assert.Equal(0.75f, SimpleTweenData.FixedRatio(TweenType.EaseOutQuad, 0.5f));
        Assert.Equal(-0.0877f, SimpleTweenData.FixedRatio(TweenType.EaseInBack, 0.5f), 1e-4);
        Assert.Equal(0.765625f, SimpleTweenData.FixedRatio(TweenType.EaseOutBounce, 0.5f), 1e-5);
        Assert.Equal(1.015625f, SimpleTweenData.FixedRatio(TweenType.EaseOutElastic, 0.5f), 1e-5);
    }

    [Fact]
    public void Tween_follows_its_target_and_ends_a_frame_after_it_arrives()
    {
        var (brick, player) = (new SceneObject("brick"), new SceneObject("player"));
        SimpleTween.Instance.FollowTarget(brick.Transform, player.Transform, 0.25f).SetOnComplete(() => told.Add("there"));
        var stopped = SimpleTween.Instance.Move(player.Transform, new Vector3(9, 0, 0), 1);
        client.Run(0.1);
        SimpleTween.Instance.StopTween(stopped.Id);
        player.Transform.Position = new Vector3(4, 0, 0);
        client.Run(0.15);
        Assert.Equal(4, brick.Transform.Position.X, 1e-3);
        Assert.Empty(told);
        client.Run(0.03);
        Assert.Equal(["there"], told);
        Assert.Equal(4, player.Transform.Position.X);
    }

    [Fact]
    public void Sounds_take_a_channel_each_and_stop_by_their_path()
    {
        foreach (var name in new[] { "a", "b" }) client.Write($"Assets/Test/{name}.wav", "<sound><tone length='0.5' from='440'/></sound>");
        var sounds = SoundManager.Instance;
        sounds.PlayEffectMusic("Assets/Test/missing.wav");
        sounds.PlayEffectMusic("Assets/Test/a.wav");
        sounds.PlayEffectMusic("Assets/Test/a.wav", loop: true, 0.5f, 10, new Vector3(5, 0, 0));
        Assert.Equal([1, 0.25f], client.World.Sounds.Playing.Select(sound => sound.HeardVolume));
        client.Run(0.6);
        sounds.PlayEffectMusic("Assets/Test/b.wav");
        Assert.Equal(["Assets/Test/b.wav", "Assets/Test/a.wav"], sounds.Object.Children.Select(channel => channel.Name));
        sounds.StopEffectMusic("Assets/Test/a.wav");
        Assert.Equal("Assets/Test/b.wav", Assert.Single(client.World.Sounds.Playing).Object.Name);
    }

    [Fact]
    public void Server_clock_runs_on_from_its_last_sync_in_real_time()
    {
        Assert.Equal(TimeUtil.GetLocalTimeStampToMilliseconds(), TimeUtil.GetServerTimeStampToMilliseconds_FromCache());
        TimeUtil.SyncServerMilliseconds(1_700_000_000_000, World.Current.Time.RealNow);
        client.World.Time.Scale = 5;
        client.Run(1.5);
        Assert.InRange(TimeUtil.GetServerTimeStampToMilliseconds_FromCache(), 1_700_000_001_499, 1_700_000_001_501);
    }

    [Fact]
    public void Error_is_reported_once_from_whatever_thread_until_a_clear()
    {
        PlatformCompatManager.Instance.Init();
        GlobalLogException.Instance.Init();
        GlobalLogException.Instance.Init();
        LogUtil.LogDebug("fine");
        client.World.Log.Warning("hm");
        var foreign = new Thread(() => client.World.Log.Error("broken"));
        using (ExecutionContext.SuppressFlow()) foreign.Start();
        foreign.Join();
        client.Run();
        Patience.Until(() => !client.Host.Reports.IsEmpty);
        GlobalLogException.Clear();
        client.World.Log.Error("later");
        client.Run();
        Assert.Equal(["broken", "later"], client.TakeErrors());
        var (name, fields) = Assert.Single(client.Host.Reports);
        Assert.Equal("ob_log_error", name);
        Assert.Equal("broken", fields["msg"]);
        Assert.False(fields.ContainsKey("extra_info"));
    }

    [Fact]
    public void Worker_brings_work_home_in_order_and_outlives_a_failure()
    {
        var worker = new MainThreadWorker();
        worker.RunOnMainThread(() => told.Add("early"));
        worker.Start();
        worker.RunOnMainThread(() => told.Add("here"));
        var other = new Thread(() =>
        {
            worker.RunOnMainThread(() => throw new InvalidOperationException());
            worker.RunOnMainThread(() => worker.RunOnMainThread(() => told.Add("there")));
        });
        other.Start();
        other.Join();
        Assert.Equal(["here"], told);
        worker.Update();
        worker.Update();
        Assert.Equal(["here", "early", "there"], told);
    }

    private sealed class Listener : Component
    {
        public int Heard { get; private set; }

        public void Listen() => EventDispatcher.Instance.AddListener(EventType.SyncServerTime, OnSync);

        private void OnSync() => Heard++;
    }
}
