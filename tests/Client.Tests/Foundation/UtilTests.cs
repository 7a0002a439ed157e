/*
 * Checks static helpers for texts, dates, photos, ground search and curves against fixed expected
 * values. xUnit builds a new instance for every test, so the client is created before a test and
 * disposed after it. Tests that need a clock, a scene or files prepare them through this client,
 * then call the helper.
 */
using System.Numerics;

namespace Client.Tests;

public sealed class UtilTests : IDisposable
{
    private readonly TestClient client = new();

    public void Dispose() => client.Dispose();

    /// <summary>
    /// 90061 seconds are 1 day, 1 hour, 1 minute and 1 second, of which the word format keeps the
    /// two largest units. Whole days drop the hours, but whole hours and minutes keep a zero. The
    /// name limit counts visible characters: the joined family emoji is one, so a limit of 1 cuts
    /// only "ab".
    /// </summary>
    [Fact]
    public void Times_numbers_and_names_are_formatted_correctly()
    {
        (string Expected, string Actual)[] cases =
        [
            ("01天01小时", Util.GetTimeFormatWordString(90061)),
            ("02天", Util.GetTimeFormatWordString(172800)),
            ("01小时00分", Util.GetTimeFormatWordString(3600)),
            ("01分00秒", Util.GetTimeFormatWordString(60)),
            ("00秒", Util.GetTimeFormatWordString(-5)),
            ("100:00:00", Util.GetTimeFormatString(360000)),
            ("25:01:01", 90061.GetTimeStringByHourMinSec()),
            ("1D:01:01:01", 90061.GetTimeStringBy_DHMS()),
            ("<color=#23E510>+5</color>", Util.GetColorNumStr(5, false)),
            ("<color=#FF1F23>0</color>", Util.GetColorNumStr(0, false)),
            ("<color=#23E510>+-3</color>", Util.GetColorNumStr(-3, true)),
            ("一只很长很长...", Util.GetAbbreviationName("一只很长很长名字的企鹅", 6)),
            ("🐧🐼🐶🐱", Util.GetAbbreviationName("🐧🐼🐶🐱", 4)),
            ("👨‍👩‍👧...", Util.GetAbbreviationName("👨‍👩‍👧ab", 1)),
            ("", Util.GetAbbreviationName("       ", 2)),
            (".hidden", Util.GetFilePathWithoutExtension(".hidden")),
            ("a/b", Util.GetFilePathWithoutExtension("a/b.c")),
            ("", Util.StringMD5("")),
            ("900150983cd24fb0d6963f7d28e17f72", Util.StringMD5("abc")),
        ];
        foreach (var (expected, actual) in cases) Assert.Equal(expected, actual);
        Assert.True(Util.IsChinese("游苑") && !Util.IsChinese("游a") && Util.IsChinese(" "));
        // 0 and 300000 both grow by 300001, while 300001 is kept.
        Assert.Equal((300001, 300001, 600001), (Util.FixAvatarID(0), Util.FixAvatarID(300001), Util.FixAvatarID(300000)));
    }

    [Fact]
    public void Portraits_are_drawn_in_daylight_even_at_night()
    {
        TableManager.Instance.LoadTables();
        var moon = new SceneObject("moon").Add<Sun>();
        var lights = new List<Sun?>();
        // Records the sun at the moment of drawing, because a swap that is undone afterwards can't
        // be seen later.
        client.World.Visuals.DrawCamera = _ => lights.Add(client.World.Visuals.Sun);
        Portraits.Instance.GetHeadPicture(300001);
        Assert.NotEqual(moon, Assert.Single(lights));
        Assert.Equal(moon, client.World.Visuals.Sun);
    }

    [Fact]
    public void Dates_are_shown_in_the_time_zone_of_the_device()
    {
        client.Clock.SetLocalTimeZone(TimeZoneInfo.CreateCustomTimeZone("east", TimeSpan.FromHours(8), null, null));
        var late = new DateTimeOffset(2026, 12, 31, 23, 30, 0, TimeSpan.Zero);
        // 23:30 UTC is 07:30 on the next day at UTC+8. This helper takes seconds, the next one
        // milliseconds.
        Assert.Equal("2027.01.01", Util.ConvertTimestampToString(late.ToUnixTimeSeconds()));
        Assert.Equal(new DateTime(2027, 1, 1, 7, 30, 0), TimeUtil.TimeStampToDateTime(late.ToUnixTimeMilliseconds()));
    }

    [Fact]
    public void Oldest_photos_are_deleted_when_there_are_too_many()
    {
        for (var i = 0; i < 30; i++)
        {
            var file = Util.GetNewPhotoPath();
            File.WriteAllText(file, $"{i}");
            File.SetLastWriteTimeUtc(file, client.Clock.GetUtcNow().UtcDateTime);
            client.Run(0.1);
        }
        // Asking for one more path deletes old photos too but creates no file, so 19 remain: 11 to
        // 29.
        var kept = Directory.GetFiles(Path.GetDirectoryName(Util.GetNewPhotoPath())!).Select(File.ReadAllText);
        Assert.Equal(Enumerable.Range(11, 19), kept.Select(int.Parse).Order());
    }

    [Fact]
    public void Search_for_the_ground_ignores_players()
    {
        var floor = new SceneObject("floor").Add<BoxCollider>();
        floor.Transform.Position = new Vector3(0, 2, 0);
        var player = new SceneObject("player") { Tag = Global.TAG_PLAYER };
        player.Transform.Position = new Vector3(0, 5, 0);
        player.Add<BoxCollider>();
        client.Run();
        // The floor is centred at height 2 and its top is at 2.5. The player's box is in the same
        // column but must not count. At x = 9 nothing is below, so the point comes back unchanged.
        Assert.Equal(2.5f, Util.GetUnderFootingGround(new Vector3(0, 4, 0)).Y, 1e-3);
        Assert.Equal(new Vector3(9, 4, 0), Util.GetUnderFootingGround(new Vector3(9, 4, 0)));
    }

    [Fact]
    public void Photo_is_saved_or_an_error_is_logged()
    {
        using var picture = new CameraPicture(40, 30);
        var camera = new SceneObject("camera").Add<Camera>();
        (camera.Target, camera.Background) = (picture, new Color(1, 0, 0));
        camera.Draw();
        var file = Path.Combine(ClientSettings.Current.DataFolder, "photo.png");
        var saved = new ManualResetEventSlim();
        // The rectangle holds corners, not a size: (10, 10) to (30, 20) makes 20 by 10 pixels.
        var taken = Util.CaptureScreen(picture, new(10, 10, 30, 20), file, saved.Set)!;
        Patience.WaitUntil(() => saved.IsSet);
        Assert.Equal((20, 10), (taken.Width, taken.Height));
        Assert.Equal(20, Util.LoadTextureFormBytes(File.ReadAllBytes(file))!.Width);
        // A file can't serve as a folder, so writing fails. The callback must then stay silent.
        Util.CaptureScreen(picture, new(0, 0, 1, 1), Path.Combine(file, "no folder.png"), () => Assert.Fail("written"));
        Patience.WaitUntil(() => client.TakeErrors().Count == 1);
    }

    [Fact]
    public void Bezier_curves_go_through_the_expected_points()
    {
        Vector3[] points = [Vector3.Zero, new(1, 2, 0), new(2, 0, 0)];
        Assert.Equal(Util.GetCurvePos(points[0], points[1], points[2], 0.3f).Y, Util.Bezier_interpolation_func(0.3f, points, 3).Y, 1e-5);
        Assert.Equal(5, Util.Draw_bezier_curves(points, 3, 0.25f).Count);
        // 63! is far too large for ulong although this result fits, so full factorials can't be
        // used.
        Assert.Equal(
            (1ul, 6ul, 916312070471295267ul),
            (Util.calc_combination_number(0, 0), Util.calc_combination_number(4, 2), Util.calc_combination_number(63, 31)));
        // The first argument is the control point and the second the start. Halfway, 0.25 · (1, 2)
        // + 0.5 · (0, 0) + 0.25 · (2, 0) gives (0.75, 0.5).
        Assert.Equal([new(1, 2), new(0.75f, 0.5f), new(2, 0)], Util.Beizier_2d_fun(Vector2.Zero, new(1, 2), new(2, 0), 2));
    }
}
