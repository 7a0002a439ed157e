/*
 * Lets a scripted play session report what its players see. The extension methods read a client's
 * texts, buttons and front window inside player.Do, so that the singletons they use are those of
 * that player's client. Probing owns one park and writes such readings to the test output, stamped
 * with the time of the park's clock. Film hooks into park.Lived to log changes as they happen,
 * while Try and Until log a failure as a line with "!!" and let the session go on.
 */
using System.Reflection;
using Xunit.Abstractions;

namespace Client.Tests;

internal static class Eye
{
    public static void Snap(this ParkPlayer player, string name)
    {
        // The field is private, so it is found by its name at run time. Renaming it still
        // compiles, but then this line throws.
        var stage = (Stage)typeof(ParkPlayer).GetField("stage", BindingFlags.NonPublic | BindingFlags.Instance)!.GetValue(player)!;
        // WriteAllBytes doesn't create folders, so the target folder must exist.
        player.Do(() => File.WriteAllBytes($"/tmp/games/pic/{name}.png", stage.Picture()));
    }

    /// <summary>
    /// Keeps a text only if the centre of its rectangle lies on the surface, so one that is mostly
    /// scrolled out is dropped although its edge still shows. Line breaks become "/".
    /// </summary>
    public static string Words(this ParkPlayer player) => player.Do(() => string.Join(" | ", player.World.FindAll<Text>()
        .Where(text => text.Object.IsActiveInTree && text.Value.Trim().Length > 0 && Shown(text.Object) && text.Object.Get<UIRect>() is { } rect
            && rect.ToSurface(rect.Corner + rect.Actual / 2) is var at && at.X >= 0 && at.Y >= 0 && at.X <= player.World.Surface.Width && at.Y <= player.World.Surface.Height)
        .Select(text => text.Value.Replace("\n", "/"))));

    private static bool Shown(SceneObject thing)
    {
        // A faded group hides everything below it, so the walk goes up to the root. A parent with
        // alpha 0.04 hides the text, one with 0.05 doesn't.
        for (var at = thing; at is not null; at = at.Parent)
            if (at.Get<AlphaGroup>() is { Alpha: < 0.05f }) return false;
        return true;
    }

    /// <summary>
    /// Lists the things for which WhyNot gives no objection, by the text below them, or by object
    /// name if that text is missing or empty.
    /// </summary>
    public static string Buttons(this ParkPlayer player) => player.Do(() => string.Join(" | ", ButtonSearch.All(player.World)
        .Where(thing => ButtonSearch.WhyNot(thing) is null)
        .Select(thing => thing.GetBelow<Text>()?.Value is { Length: > 0 } words ? words : thing.Name)));

    public static string Front(this ParkPlayer player) => player.Do(() => UIRoot.Front?.GetType().Name ?? "-");

    /// <summary>
    /// Searches the joined string, so part of a text is enough, and a line break must be given as
    /// "/".
    /// </summary>
    public static bool Reads(this ParkPlayer player, string words) => player.Words().Contains(words);

    public static DefProto.HouseGame? House(this ParkPlayer player) => player.Do(() => FormTeamDataManager.Instance.GetHouseGameData()?.GameData);
}

public abstract class Probing(ITestOutputHelper output) : IDisposable
{
    protected readonly TestPark park = new(residents: 3);

    public void Dispose()
    {
        try { park.Dispose(); }
        catch (Exception e) { Say("AT THE END " + e.Message); throw; }
    }

    protected void Say(string what) => output.WriteLine($"{(park.Clock.GetUtcNow() - new DateTimeOffset(2026, 6, 1, 8, 0, 0, TimeSpan.Zero)).TotalSeconds:0.0} {what}");

    protected void Look(ParkPlayer player, string when = "", bool snap = false)
    {
        var name = player.Do(() => DataManager.Instance.nickName);
        Say($"[{name}{(when == "" ? "" : " " + when)}] front={player.Front()} scene={player.Do(() => SceneMan.Instance.GetCurrentSceneType())}\n      words: {player.Words()}\n      buttons: {player.Buttons()}");
        if (snap) player.Snap($"{GetType().Name}-{when}-{name}".Replace(' ', '_'));
    }

    /// <summary>Tells whenever another window is in front, and each passing word.</summary>
    protected void Film(params ParkPlayer[] players)
    {
        foreach (var player in players)
        {
            var name = player.Do(() => DataManager.Instance.nickName);
            // Declared inside the loop, so the handler of one player doesn't share them with
            // another's. Words are remembered by component, so one that stays on the screen is
            // logged once.
            var (front, seen) = ("", new HashSet<Component>());
            park.Lived += () =>
            {
                // The handler stays attached to park.Lived, so players who have left must be
                // skipped here.
                if (stopped.Contains(player)) return;
                player.Do(() =>
                {
                    foreach (var word in player.World.FindAll<Text>().Where(text => text.Object.GetAbove<PassingText>() is not null && text.Value != ""))
                        if (seen.Add(word)) Say($"    ({name} reads: {word.Value})");
                    // For message boxes the texts are part of the compared string, so a second box
                    // of the same type with other words is logged too.
                    var now = (UIRoot.Front?.GetType().Name ?? "-") + (UIRoot.Front is UIMsgBox or UIMsgSecondaryConfirm ? ": " + string.Join("/", UIRoot.Front.Object.GetAllBelow<Text>().Where(t => t.Object.IsActiveInTree).Select(t => t.Value)) : "");
                    if (now == front) return;
                    front = now;
                    Say($"    ({name} sees {now})");
                });
            };
        }
    }

    protected readonly HashSet<ParkPlayer> stopped = [];

    protected void Leave(ParkPlayer player)
    {
        // Comes before the leaving itself, so that Film's handler doesn't touch the client from
        // then on.
        stopped.Add(player);
        park.Leave(player);
    }

    protected void Door(ParkPlayer player) => Try("door", () =>
    {
        player.Press(player.World.FindAll<SubGameLeaveButton>()[0].OnClickLeave);
        player.Press("离开");
    });

    protected void Twice(ParkPlayer player, string words) => Try(words, () =>
    {
        player.Press(words);
        park.Run(0.06);
        // Presses wherever the pointer still is, so the second click hits whatever has appeared
        // there in the meantime.
        player.Hand.Press(player.World.Input.Frame.Pointer);
    });

    protected void Try(string what, Action deed)
    {
        try { deed(); }
        catch (Exception e) { Say($"!! {what}: {e.Message.Split('\n')[0]}"); }
    }

    protected bool Until(string what, Func<bool> condition, double seconds = 10)
    {
        // The condition is checked before the first step, so nothing runs if it holds already. The
        // default of 10 seconds allows at most 600 steps.
        for (var i = 0; i < seconds * 60 && !condition(); i++) park.Run();
        var held = condition();
        if (!held) Say($"!! not in {seconds} s: {what}");
        return held;
    }
}
