/*
 * Checks what survives when the client's services are cleared. The main test fills a client with
 * windows, timers, events, tweens, routines and sounds in UseServices, resets it, and then looks
 * for living objects through weak references, object counts and memory size. The other tests check
 * that two clients keep their services apart, that AutoStatic clears singletons in the right way,
 * and how SingletonOnce treats a second component. The small nested classes at the end exist to
 * record or survive such clearing.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using SimpleTweenFramework;

namespace Client.Tests;

/// <summary>
/// Tests that nothing of the old world remains after a reset. These tests run alone, because other tests would distort the memory
/// measurements.
/// </summary>
[CollectionDefinition(nameof(ResetTests), DisableParallelization = true)]
[Collection(nameof(ResetTests))]
public sealed class ResetTests
{
    /// <summary>
    /// UseServices looks for this path among the playing clips, so the file added to the client
    /// must have the same name.
    /// </summary>
    private const string Tune = "Assets/Test/tune.wav";

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Reset_leaves_no_objects_or_memory_behind(bool deep)
    {
        using var client = new TestClient();
        // The tone lasts 9 seconds, longer than the longest round (29 * 0.03 = 0.87 seconds), so
        // it is still playing when the reset comes.
        client.AddFile(Tune, "<sound><tone length='9' from='440'/></sound>");
        var objects = new List<int>();
        var memory = new List<long>();
        for (var round = 0; round < 30; round++)
        {
            var old = UseServices(client);
            // Each round runs a little longer than the one before, so the reset meets timers,
            // tweens and windows at different stages of their work.
            client.Run(round * 0.03);
            // Stop all routines here. The game manager normally does this, but it can't run without a server.
            FrameRoutineMgr.Instance.Clear();
            App.Clear(deep);
            // Destroyed objects disappear only during a later run, so the checks below must wait
            // until the client has run again.
            client.Run();
            client.Run();

            Assert.Empty(client.World.Sounds.PlayingSources);
            // CheckNull and Existing only look. Reading Instance here could create the service
            // anew and spoil the check.
            Assert.True(TimerScheduler.CheckNull() && SimpleTween.CheckNull() && UIManager.CheckNull() && EventDispatcher.CheckNull());
            Assert.Null(UIRoot.Existing);
            Assert.Empty(client.World.Ui.Canvases);
            objects.Add(CountObjects(client.World.TopObjects));
            // The forced collection must come before the check of the weak references, because
            // they stay alive until the collector has run.
            memory.Add(GC.GetTotalMemory(forceFullCollection: true));
            Assert.DoesNotContain(old, thing => thing.IsAlive);
        }
        // Skip the first rounds, because they may still create sound channels that later rounds reuse.
        Assert.Equal(objects[9], objects[^1]);
        // Use the median, because only a real leak adds memory in almost every round.
        var growth = memory.Skip(10).Zip(memory.Skip(9), (now, before) => now - before).Order().ToList();
        // The 30 values give 20 differences, from round 9 to 10 up to round 28 to 29, and the
        // sorted item 10 is the upper median. A few rounds with large growth don't move it, and
        // shrinking memory is fine.
        Assert.InRange(growth[growth.Count / 2], long.MinValue, 10_000);
    }

    [Fact]
    public void Worlds_do_not_share_windows_or_events()
    {
        using var first = new TestClient();
        UIManager.Instance.ShowMsgBox("1", "好");
        var heard = 0;
        EventDispatcher.Instance.AddListener(EventType.SyncServerTime, () => heard++);
        using (var second = new TestClient())
        {
            // Static calls now go to the second client's world, so the listener that was added in
            // the first one must not hear of this.
            TimeUtil.SyncServerMilliseconds(5, World.Current.Time.RealNow);
            Assert.True(UIManager.CheckNull());
            Assert.Null(UIRoot.Existing);
            // Running the first client must not leave its world as the current one: it has a UI
            // root, so Existing would no longer be null.
            first.Run();
            second.Run();
            Assert.Null(UIRoot.Existing);
        }
        Assert.Equal(0, heard);
        // With the second client disposed, the first world is current again and still has the root
        // of its message box.
        Assert.NotNull(UIRoot.Existing);
    }

    [Fact]
    public void Reset_releases_each_service_once_and_keeps_persistent_ones()
    {
        using var client = new TestClient();
        // The log has to outlive the first ClearAll, since the others write to it while they are
        // being cleared.
        var log = Log.Instance;
        _ = (First.Instance, Second.Instance, Survivor.Instance);
        AutoStatic<IOnClear>.ClearAll(keepHandleBySelf: true);
        // First clears Second from within its own OnClear, so ClearAll must not release Second
        // again: a third line would appear here.
        Assert.Equal(["first", "second"], log.Lines);
        Assert.True(First.CheckNull());
        Assert.False(Survivor.CheckNull());
        // Now the singletons that handle themselves are released too.
        AutoStatic<IOnClear>.ClearAll(keepHandleBySelf: false);
        Assert.True(Survivor.CheckNull());
        // Clearing a service that is already gone must neither fail nor create it again.
        First.Clear();
        Assert.True(First.CheckNull());
    }

    [Fact]
    public void Singleton_component_stays_when_a_second_one_is_added()
    {
        using var client = new TestClient();
        Assert.Null(SingleComponent.Instance);
        var first = new SceneObject("first").Add<SingleComponent>();
        var second = new SceneObject("second").Add<SingleComponent>();
        client.Run();
        Assert.Same(first, SingleComponent.Instance);
        Assert.False(second.IsAlive);
        // Clearing takes effect only with the next run, so Instance stays until then, and the
        // repeated call must not raise ClearCount to 2.
        first.Clear();
        first.Clear();
        Assert.Same(first, SingleComponent.Instance);
        client.Run();
        Assert.Null(SingleComponent.Instance);
        Assert.Equal(1, first.ClearCount);
    }

    /// <summary>Uses many of the client's services, and returns the objects that a reset must release.</summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static List<WeakReference> UseServices(TestClient client)
    {
        // This work stands in a method that is never inlined, so that its local variables are gone
        // from the stack when the caller collects garbage. Otherwise they could keep the objects
        // alive.
        var thing = new SceneObject("scene thing");
        var windows = UIManager.Instance;
        windows.OpenPopWindow(UIDef.UICommonWait);
        windows.OpenPopWindow(UIDef.UINewUserNotice);
        windows.ShowMsgBox("?", "是|否");
        windows.ShowIndicator();
        WaittingBox.ShowBox("…", 60);
        WaittingBoxWithCountdown.ShowBox(null, 0);
        ToastTextQueue.ToastText("!", 9);
        Util.ShowFlyText("!", 9);
        // The timer, event, tween and routine each hold on to the thing. If one of them outlives
        // the reset, the thing's weak reference stays alive and the test fails.
        TimerScheduler.Instance.RepeatCall(10, () => thing.Name = "timer");
        EventDispatcher.Instance.AddListener(EventType.SyncServerTime, () => thing.Name = "event");
        SimpleTween.Instance.Move(thing.Transform, Vector3.One, 9);
        FrameRoutineMgr.StartRoutine(RenameForever(thing));
        SoundManager.Instance.PlayEffectMusic(Tune, loop: true);
        TableManager.Instance.LoadTables();
        // Without a sound that really plays, the later check for silence would prove nothing.
        Assert.Contains(client.World.Sounds.PlayingSources, source => source.Clip?.Name == Tune);
        var old = new object[]
        {
            windows, UIRoot.Instance, TimerScheduler.Instance, EventDispatcher.Instance, TableManager.Instance, ResourceManager.Instance,
            thing
        };
        thing.Destroy();
        return old.Select(item => new WeakReference(item)).ToList();
    }

    private static System.Collections.IEnumerator RenameForever(SceneObject thing)
    {
        while (true)
        {
            thing.Name = "routine";
            yield return null;
        }
    }

    /// <summary>
    /// Counts each object and everything below it: a parent with two childless children gives 3.
    /// </summary>
    private static int CountObjects(IEnumerable<SceneObject> objects) => objects.Sum(item => 1 + CountObjects(item.Children));

    private sealed class Log : Singleton<Log>, IOnClear
    {
        public List<string> Lines { get; } = [];

        public override bool HandleBySelf => true;

        public void OnClear() { }
    }

    private sealed class First : Singleton<First>, IOnClear
    {
        public void OnClear()
        {
            Log.Instance.Lines.Add("first");
            Second.Clear();
        }
    }

    private sealed class Second : Singleton<Second>, IOnClear
    {
        public void OnClear() => Log.Instance.Lines.Add("second");
    }

    private sealed class Survivor : Singleton<Survivor>, IOnClear
    {
        public override bool HandleBySelf => true;

        public void OnClear() { }
    }

    private sealed class SingleComponent : SingletonOnce<SingleComponent>
    {
        public int ClearCount { get; private set; }

        public override void OnClear() => ClearCount++;
    }
}
