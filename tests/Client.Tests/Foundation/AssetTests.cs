/*
 * Writes small bundles into the cache folder and checks which text, if any, the resource manager
 * then finds for a path. The constructor prepares the manifest and the bundle table that the tests
 * share, and each test adds the bundles it needs. Tests that read bundled assets must first call
 * LoadBundleTableFromBundle, which tells the managers what bundle belongs to what folder. Damaged
 * data is judged by the errors collected in the client as well as by the result.
 */
using System.Text;

namespace Client.Tests;

/// <summary>Tests that assets and tables are loaded from downloaded bundles.</summary>
public sealed class AssetTests : IDisposable
{
    /// <summary>
    /// Lies below the folders of both one.bdl and two.bdl in the table, so the order of the rows
    /// decides which copy is loaded.
    /// </summary>
    private const string Text = "Assets/Test/Deep/text.txt";

    private readonly TestClient client = new();

    public AssetTests()
    {
        Directory.CreateDirectory(Global.ResCachePath);
        // The two bundles depend on each other, so loading either must cope with a cycle.
        WriteBundle("android", ("manifest", """{"one.bdl": ["two.bdl"], "two.bdl": ["one.bdl"]}"""));
        WriteBundle("table.bdl", ("Assets/GameRes/Table/Bundle.json", """
            [
              {"ID": 1, "Name": "one.bdl", "Dir": "Assets/Test"},
              {"ID": 2, "Name": "two.bdl", "Dir": "Assets/Test/Deep"},
              {"ID": 3, "Name": "../out.bdl", "Dir": "Assets/Out"},
              {"ID": 4, "Name": "broken.bdl", "Dir": "Assets/Broken"}
            ]
            """));
    }

    public void Dispose() => client.Dispose();

    [Fact]
    public void Asset_is_loaded_from_the_first_bundle_listed_for_its_folder()
    {
        WriteBundle("one.bdl", (Text, "first"));
        WriteBundle("two.bdl", (Text, "second"), ("Assets/Test/Deep/other.txt", "needed"));
        TableManager.Instance.LoadBundleTableFromBundle();
        Assert.Equal("first", LoadText(Text));
        // Nothing has asked for two.bdl yet. It must be there because one.bdl depends on it.
        Assert.True(BundleManager.Instance.IsBundleExists("two.bdl"));

        // An updated bundle must replace the old one, even while the old file is still open.
        WriteBundle("two.bdl", ("Assets/Test/Deep/other.txt", "updated"));
        ResourceManager.Instance.UpdateLocalVersionUsingRemote("two.bdl");
        BundleManager.Instance.GetAssetBundle("two.bdl", true);
        Assert.Equal("updated", LoadText("Assets/Test/Deep/other.txt"));

        // Clearing must remove exactly three asset sources and make the text unavailable. The
        // bundle is then rewritten, so that reading "newer" proves that no old text was kept.
        var sources = client.World.Assets.Sources.Count;
        App.Clear(false);
        Assert.Equal(sources - 3, client.World.Assets.Sources.Count);
        Assert.Null(LoadText(Text));
        WriteBundle("one.bdl", (Text, "newer"));
        TableManager.Instance.LoadBundleTableFromBundle();
        Assert.Equal("newer", LoadText(Text));
    }

    [Fact]
    public void Built_in_asset_is_used_when_no_bundle_contains_it()
    {
        TableManager.Instance.LoadBundleTableFromBundle();
        client.AddFile("Assets/Resources/Test/Deep/built.txt", "built in");
        // The path leaves out Assets/Resources and has another extension than the file, and must
        // still find it.
        Assert.Equal("built in", LoadText("Test/Deep/built.png"));
        Assert.Null(LoadText(Text));
    }

    [Fact]
    public void Bundle_is_ignored_when_it_is_damaged_or_outside_the_cache_folder()
    {
        TableManager.Instance.LoadBundleTableFromBundle();
        File.WriteAllText(Path.Combine(Global.ResCachePath, "broken.bdl"), "PARK1\n????");
        // This bundle is well formed, so only its place outside the cache folder can be the reason
        // why its text isn't found.
        WriteBundle("../out.bdl", ("Assets/Out/text.txt", "stolen"));
        Assert.Null(LoadText("Assets/Out/text.txt"));
        // Errors are checked before the damaged bundle is touched, because a path outside the
        // folder is ignored silently, while damage must be reported.
        Assert.Empty(client.TakeErrors());
        Assert.Null(LoadText("Assets/Broken/text.txt"));
        Assert.NotEmpty(client.TakeErrors());
    }

    [Fact]
    public void Every_caller_is_notified_when_a_bundle_is_preloaded_or_missing()
    {
        WriteBundle("one.bdl", (Text, "first"));
        var answers = new List<string?>();
        // The second request for one.bdl comes before any frame has run, so both callers wait for
        // the same bundle. A missing bundle answers with null.
        foreach (var name in new[] { "one.bdl", "one.bdl", "missing.bdl" })
            BundleManager.Instance.PreloadBundle(name, bundle => answers.Add(bundle?.Name));
        client.RunUntil(() => answers.Count == 3);
        // The bundle is loaded by now, so the answer must come within the call, as no frame runs
        // before the check. Sorting puts null first and makes the order of the answers irrelevant.
        BundleManager.Instance.PreloadBundle("one.bdl", bundle => answers.Add(bundle?.Name));
        Assert.Equal([null, "one.bdl", "one.bdl", "one.bdl"], answers.Order());
    }

    [Fact]
    public void Other_tables_are_loaded_when_one_is_broken()
    {
        Assert.Empty(TableManager.Instance.GetAvatarList()!);
        // The comma before the closing brace makes this invalid JSON, so the emoji list stays null
        // and one error names the table.
        client.AddFile("Assets/GameRes/Table/Emoji.json", "[{\"ID\": 1,}]");
        // Two rows share an ID: the lookup by ID must return the first, while the filtered list
        // keeps both.
        client.AddFile("Assets/GameRes/Table/GameTip.json", """{"v": [{"ID": 7, "Des": "a"}, {"ID": 7, "Des": "b"}]}""");
        TableManager.Instance.LoadTables();
        Assert.Contains("Emoji", Assert.Single(client.TakeErrors()));
        Assert.Null(TableManager.Instance.GetEmojiList());
        Assert.Null(TableManager.Instance.GetEmojiByID(1));
        Assert.Equal("a", TableManager.Instance.GetGameTipByID(7)!.Des);
        Assert.Equal(2, TableManager.Instance.GetGameTipList(tip => tip.ID == 7)!.Count);
        Assert.NotNull(Util.GetHeadPic(0));
    }

    private static string? LoadText(string path) => ResourceManager.Instance.LoadWithAssetPath<TextAsset>(path)?.Text;

    /// <summary>
    /// The name is relative to the cache folder, which must exist already. Deleting a file that
    /// doesn't exist does nothing, so new names work too.
    /// </summary>
    private static void WriteBundle(string name, params (string Path, string Text)[] files)
    {
        // Replace the old file instead of overwriting it, because it may still be open.
        var path = Path.Combine(Global.ResCachePath, name);
        File.Delete(path);
        using var file = File.Create(path);
        Bundle.Write(file, files.Select(entry => (entry.Path, Encoding.UTF8.GetBytes(entry.Text))));
    }
}
