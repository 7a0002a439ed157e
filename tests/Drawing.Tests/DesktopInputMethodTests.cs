/*
 * Runs DesktopInputMethod against a private TestBus on which TestInputMethod plays the desktop's
 * input method, in the Fcitx or the IBus dialect. Keys go in through PressKey, and what comes back
 * arrives in callbacks that fill a list, so the order of the list is the order in which the player
 * would see text. Connecting takes time, so the tests press a key or poll in WaitUntil before they
 * expect answers. The last test uses a real window and checks where the caret is reported.
 */
using SDL;
using Tmds.DBus.Protocol;
using static Drawing.InputMethodDialect;

namespace Drawing.Tests;

[Collection("window")]
public sealed class DesktopInputMethodTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so each case has its own bus,
    /// which Dispose ends.
    /// </summary>
    private readonly TestBus bus = new();

    public static TheoryData<string> Dialects => [nameof(FcitxDialect), nameof(IBusDialect)];

    public void Dispose() => bus.Dispose();

    [Theory]
    [MemberData(nameof(Dialects))]
    public async Task Input_method_works_again_after_it_is_restarted(string name)
    {
        // The test data holds names, so they are turned back into objects here; a name other than
        // FcitxDialect gives the IBus dialect.
        InputMethodDialect dialect = name == nameof(FcitxDialect) ? new FcitxDialect() : new IBusDialect();
        var texts = new List<(string Text, bool IsDone)>();
        using var method = new DesktopInputMethod(bus.Address, [dialect], (text, isDone) => texts.Add((text, isDone)), _ => { });
        Assert.False(PressKey(method, 'n'), "Nobody takes it.");

        // The same client object goes through three starts and stops of the service, so it has to
        // connect again by itself.
        for (var i = 0; i < 3; i++)
        {
            texts.Clear();
            using (await TestInputMethod.Start(bus.Address, dialect))
            {
                // Refused presses leave no text behind, so however many are needed, the list below
                // starts with a single "n".
                await WaitUntil(() => PressKey(method, 'n'));
                Assert.True(PressKey(method, ' '));
                Assert.False(PressKey(method, 'a', modifiers: 4));
                Assert.True(PressKey(method, 'h'));
                // The space finishes the word and then empties the composition, which gives two
                // entries. The refused key with modifiers adds none.
                Assert.Equal([("n", false), ("你", true), ("", false), ("h", false)], texts);
            }
            // The input method has stopped, so it can't handle this key.
            Assert.False(PressKey(method, 'n'));
            // When the service stops, the unfinished "h" is delivered as finished text, so the
            // player doesn't lose it.
            Assert.Equal(("h", true), texts[^1]);
        }
    }

    [Fact]
    public async Task Typed_keys_are_neither_lost_nor_reordered_when_the_input_method_is_slow()
    {
        var dialect = new FcitxDialect();
        var texts = new List<string>();
        using var method = new DesktopInputMethod(
            bus.Address, [dialect, new IBusDialect()],
            (text, isDone) => texts.Add(isDone ? $"{text} done" : text), stroke => texts.Add($"{stroke.Character} back"));
        using var service = await TestInputMethod.Start(bus.Address, dialect);
        await WaitUntil(() => PressKey(method, 'n'));
        texts.Clear();

        // While the service holds back its answers, each key is still reported as taken. Keys that
        // it declines, here "A" and "!", come back later through the second callback, at their
        // place in the order.
        service.CanAnswer.Reset();
        foreach (var (letter, shift) in new[] { ('h', 0u), ('A', 1u), (' ', 0u), ('!', 1u) }) Assert.True(PressKey(method, letter, shift));
        service.CanAnswer.Set();
        await WaitUntil(() => texts.Count == 5);
        Assert.Equal(["h", "A back", "你 done", "", "! back"], texts);
    }

    [Fact]
    public async Task Input_method_portal_is_started_when_only_the_input_method_runs()
    {
        var dialect = new IBusDialect();
        using (new DesktopInputMethod(bus.Address, [dialect], (_, _) => { }, _ => { })) await Task.Delay(300);
        Assert.False(File.Exists(bus.StartedMarkerPath), "Nobody runs for whom it would answer.");

        using var alone = new DBusConnection(bus.Address);
        await alone.ConnectAsync();
        // Owning the bus name is enough to make the input method look as if it runs, without any
        // service behind it.
        await alone.RequestNameAsync(dialect.Method, RequestNameOptions.None);
        using var method = new DesktopInputMethod(bus.Address, [dialect], (_, _) => { }, _ => { });
        await WaitUntil(() => File.Exists(bus.StartedMarkerPath));
    }

    [WindowFact]
    public async Task Input_method_list_follows_the_caret_and_disappears_with_the_window()
    {
        if (!OperatingSystem.IsLinux()) return;
        // Start an input method without naming it in the environment variable, as some desktops do.
        using var service = await TestInputMethod.Start(bus.Address, new IBusDialect());
        Environment.SetEnvironmentVariable(EnvironmentVariable, null);
        // The window closes before the service does, so the service can still notice the loss of
        // focus below.
        using (var window = new TestWindow())
        {
            var field = InputTests.OpenField();
            MoveWindow(300, 200);
            Assert.True(
                SpinWait.SpinUntil(
                    () => RunFrame(window) && service.HasFocus && service.CaretArea == GetCaretArea(), TimeSpan.FromMinutes(1)),
                $"It lies at {service.CaretArea}.");

            (int, int, int, int) GetCaretArea()
            {
                // The caret box is converted to window coordinates, where y grows downwards, and
                // moved by the window's position. For example, corners at (10, 40) and (12, 20)
                // give (310, 220, 2, 20).
                var (low, high) = field.CaretBox;
                var (from, to) = (window.World.Surface.ToWindow(low), window.World.Surface.ToWindow(high));
                return (300 + (int)from.X, 200 + (int)to.Y, (int)(to.X - from.X), (int)(from.Y - to.Y));
            }
        }
        Assert.True(SpinWait.SpinUntil(() => !service.HasFocus, TimeSpan.FromMinutes(1)), "Its list would stay.");

        static unsafe void MoveWindow(int x, int y) => SDL3.SDL_SetWindowPosition(SDL3.SDL_GL_GetCurrentWindow(), x, y);

        // Returns true so that it can stand in front of the conditions and draw one frame for each
        // check.
        static bool RunFrame(TestWindow window)
        {
            window.RunFrames(1).Dispose();
            return true;
        }
    }

    /// <summary>
    /// Reports a caret area before the key, as a frame would, and returns whether the input method
    /// took the key.
    /// </summary>
    private static bool PressKey(DesktopInputMethod method, char letter, uint modifiers = 0)
    {
        method.Update(new SDL_Rect { w = 1, h = 20 });
        return method.TryHandleKey(new KeyStroke(letter, 38, modifiers, 0, IsDown: true));
    }

    /// <summary>
    /// Checks at once and then after each pause of 10 ms, and fails after 1000 pauses. The
    /// condition runs many times, so it must bear repetition.
    /// </summary>
    private static async Task WaitUntil(Func<bool> condition)
    {
        for (var i = 0; !condition(); i++)
        {
            Assert.True(i < 1000, "It takes too long.");
            await Task.Delay(10);
        }
    }
}
