/*
 * Packs broken or endlessly growing content into a bundle file, adds it to the world's assets and
 * asks for it. Each case must yield null and exactly one error, not an exception or exhausted
 * memory. The bundle itself is well formed; the trouble is in the files inside.
 */
using System.Text;

namespace Engine.Tests;

/// <summary>A friend's park may mean harm by its content. What can't be read is told and missing, and the game goes on.</summary>
public sealed class HarmfulContentTests : IDisposable
{
    /// <summary>
    /// This hides System.IO.Path, so that class needs its full name here. The first file of each
    /// case gets this path, and any others are reached from it.
    /// </summary>
    private const string Path = "Assets/0";

    private readonly TestWorld test = new();
    private readonly string file = System.IO.Path.GetTempFileName();

    public void Dispose()
    {
        File.Delete(file);
        test.Dispose();
    }

    /// <summary>
    /// Small files can stand for huge results: in "wide", nine levels of 100 uses make 100^9
    /// objects, and in "long", eight levels turn 2 characters into 2 * 100^8.
    /// </summary>
    public static TheoryData<string, Type, string[]> Files => new()
    {
        { "built on itself", typeof(Template), ["<object><use template='Assets/0'/></object>"] },
        { "deep", typeof(Template), [Repeat("<object>", 30_000) + Repeat("</object>", 30_000)] },
        {
            "wide", typeof(Template),
            [.. Enumerable.Range(1, 9).Select(next => $"<object>{Repeat($"<use template='Assets/{next}'/>")}</object>"), "<object/>"]
        },
        {
            "long", typeof(Template),
            [
                "<object><use template='Assets/1' a='ab'/></object>",
                .. Enumerable.Range(2, 8).Select(next => $"<part a=''><use template='Assets/{next}' a='{Repeat("{a}")}'/></part>"),
                "<part a=''><object name='{a}'/></part>",
            ]
        },
        { "endless", typeof(Mesh), ["<mesh><group count='2000000000'/></mesh>"] },
    };

    [Theory]
    [MemberData(nameof(Files))]
    public void Content_without_an_end_is_none(string kind, Type type, string[] files)
    {
        using (var bundle = File.Create(file))
            Bundle.Write(bundle, files.Select((text, i) => ($"Assets/{i}", Encoding.UTF8.GetBytes(text))));
        test.World.Assets.Add(Bundle.Open(file));
        test.World.Assets.TryFind(Path, type, out var found);
        Assert.True(found is null, kind);
        Assert.Single(test.TakeErrors());
    }

    [Theory]
    [InlineData(5)]
    [InlineData(1)]
    public void Mesh_that_points_outside_of_itself_is_none(int fromEnd)
    {
        // One byte changes and the rest stays a valid mesh, so the reader has to check the numbers
        // against the mesh's own size.
        var bytes = Solids.Box().Pack();
        // The last index, or where the only part begins.
        bytes[^fromEnd] = 0x7F;
        using (var bundle = File.Create(file)) Bundle.Write(bundle, [(Path, bytes)]);
        test.World.Assets.Add(Bundle.Open(file));
        Assert.Null(test.World.Assets.Find<Mesh>(Path));
        Assert.Single(test.TakeErrors());
    }

    private static string Repeat(string text, int count = 100) => string.Concat(Enumerable.Repeat(text, count));
}
