using SDL;
using Tmds.DBus.Protocol;
using static Drawing.InputMethodDialect;

namespace Drawing.Tests;

[Collection("window")]
public sealed class DesktopInputMethodTests : IDisposable
{
    private readonly TestBus bus = new();

    public static TheoryData<string> Dialects => [nameof(FcitxDialect), nameof(IBusDialect)];

    public void Dispose() => bus.Dispose();

    [Theory]
    [MemberData(nameof(Dialects))]
    public async Task It_composes_again_whenever_it_has_ended_and_begun_anew(string name)
    {
        InputMethodDialect dialect = name == nameof(FcitxDialect) ? new FcitxDialect() : new IBusDialect();
        var told = new List<(string Text, bool IsDone)>();
        using var method = new DesktopInputMethod(bus.Address, [dialect], (text, isDone) => told.Add((text, isDone)), _ => { });
        Assert.False(Press(method, 'n'), "Nobody takes it.");

        for (var i = 0; i < 3; i++)
        {
            told.Clear();
            using (await TestInputMethod.Begin(bus.Address, dialect))
            {
                await Until(() => Press(method, 'n'));
                Assert.True(Press(method, ' '));
                Assert.False(Press(method, 'a', modifiers: 4));
                Assert.True(Press(method, 'h'));
                Assert.Equal([("n", false), ("你", true), ("", false), ("h", false)], told);
            }
            // When the input method stops, the text that was still being composed is entered as it is.
            Assert.False(Press(method, 'n'));
            Assert.Equal(("h", true), told[^1]);
        }
    }

    [Fact]
    public async Task One_that_is_slow_at_first_gets_all_keys_and_what_it_does_not_want_is_written_in_its_place()
    {
        var dialect = new FcitxDialect();
        var told = new List<string>();
        using var method = new DesktopInputMethod(
            bus.Address, [dialect, new IBusDialect()],
            (text, isDone) => told.Add(isDone ? $"{text} done" : text), stroke => told.Add($"{stroke.Letter} back"));
        using var service = await TestInputMethod.Begin(bus.Address, dialect);
        await Until(() => Press(method, 'n'));
        told.Clear();

        service.IsAwake.Reset();
        foreach (var (letter, shift) in new[] { ('h', 0u), ('A', 1u), (' ', 0u), ('!', 1u) }) Assert.True(Press(method, letter, shift));
        service.IsAwake.Set();
        await Until(() => told.Count == 5);
        Assert.Equal(["h", "A back", "你 done", "", "! back"], told);
    }

    [Fact]
    public async Task What_answers_for_it_is_begun_where_it_runs_alone()
    {
        var dialect = new IBusDialect();
        using (new DesktopInputMethod(bus.Address, [dialect], (_, _) => { }, _ => { })) await Task.Delay(300);
        Assert.False(File.Exists(bus.Begun), "Nobody runs for whom it would answer.");

        using var alone = new DBusConnection(bus.Address);
        await alone.ConnectAsync();
        await alone.RequestNameAsync(dialect.Method, RequestNameOptions.None);
        using var method = new DesktopInputMethod(bus.Address, [dialect], (_, _) => { }, _ => { });
        await Until(() => File.Exists(bus.Begun));
    }

    [WindowFact]
    public async Task Its_list_lies_at_the_caret_wherever_the_window_is_and_goes_with_it()
    {
        if (!OperatingSystem.IsLinux()) return;
        // Some desktops run an input method without setting the environment variable that names it.
        using var service = await TestInputMethod.Begin(bus.Address, new IBusDialect());
        Environment.SetEnvironmentVariable(Choice, null);
        using (var window = new TestWindow())
        {
            var field = InputTests.OpenField();
            Move(300, 200);
            Assert.True(
                SpinWait.SpinUntil(() => Frame(window) && service.HasFocus && service.Place == Caret(), TimeSpan.FromMinutes(1)),
                $"It lies at {service.Place}.");

            (int, int, int, int) Caret()
            {
                var (low, high) = field.CaretBox;
                var (from, to) = (window.World.Surface.ToWindow(low), window.World.Surface.ToWindow(high));
                return (300 + (int)from.X, 200 + (int)to.Y, (int)(to.X - from.X), (int)(from.Y - to.Y));
            }
        }
        Assert.True(SpinWait.SpinUntil(() => !service.HasFocus, TimeSpan.FromMinutes(1)), "Its list would stay.");

        static unsafe void Move(int x, int y) => SDL3.SDL_SetWindowPosition(SDL3.SDL_GL_GetCurrentWindow(), x, y);

        static bool Frame(TestWindow window)
        {
            window.Run(1).Dispose();
            return true;
        }
    }

    private static bool Press(DesktopInputMethod method, char letter, uint modifiers = 0)
    {
        method.Follow(new SDL_Rect { w = 1, h = 20 });
        return method.Take(new KeyStroke(letter, 38, modifiers, 0, IsDown: true));
    }

    private static async Task Until(Func<bool> isSo)
    {
        for (var i = 0; !isSo(); i++)
        {
            Assert.True(i < 1000, "It takes too long.");
            await Task.Delay(10);
        }
    }
}
