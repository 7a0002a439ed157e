using System.Text;

namespace Client.Tests;

/// <summary>Tests that assets and tables are loaded from downloaded bundles.</summary>
public sealed class AssetTests : IDisposable
{
    private const string Text = "Assets/Test/Deep/text.txt";

    private readonly TestClient client = new();

    public AssetTests()
    {
        Directory.CreateDirectory(Global.ResCachePath);
        Pack("android", ("manifest", """{"one.bdl": ["two.bdl"], "two.bdl": ["one.bdl"]}"""));
        Pack("table.bdl", ("Assets/GameRes/Table/Bundle.json", """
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
    public void First_row_whose_folder_fits_gives_the_bundle_with_all_it_needs()
    {
        Pack("one.bdl", (Text, "first"));
        Pack("two.bdl", (Text, "second"), ("Assets/Test/Deep/other.txt", "needed"));
        TableManager.Instance.LoadBundleTableFromBundle();
        Assert.Equal("first", Find(Text));
        Assert.True(BundleManager.Instance.IsBundleExists("two.bdl"));

        // The second bundle is already open, because the first one depends on it. An update must replace it anyway.
        Pack("two.bdl", ("Assets/Test/Deep/other.txt", "updated"));
        ResourceManager.Instance.UpdateLocalVersionUsingRemote("two.bdl");
        BundleManager.Instance.GetAssetBundle("two.bdl", true);
        Assert.Equal("updated", Find("Assets/Test/Deep/other.txt"));

        var sources = client.World.Assets.Sources.Count;
        App.Clear(false);
        Assert.Equal(sources - 3, client.World.Assets.Sources.Count);
        Assert.Null(Find(Text));
        Pack("one.bdl", (Text, "newer"));
        TableManager.Instance.LoadBundleTableFromBundle();
        Assert.Equal("newer", Find(Text));
    }

    [Fact]
    public void What_no_bundle_holds_is_built_in_or_missing()
    {
        TableManager.Instance.LoadBundleTableFromBundle();
        client.Write("Assets/Resources/Test/Deep/built.txt", "built in");
        Assert.Equal("built in", Find("Test/Deep/built.png"));
        Assert.Null(Find(Text));
    }

    [Fact]
    public void Bundle_that_is_damaged_or_lies_elsewhere_is_none()
    {
        TableManager.Instance.LoadBundleTableFromBundle();
        File.WriteAllText(Path.Combine(Global.ResCachePath, "broken.bdl"), "PARK1\n????");
        Pack("../out.bdl", ("Assets/Out/text.txt", "stolen"));
        Assert.Null(Find("Assets/Out/text.txt"));
        Assert.Empty(client.TakeErrors());
        Assert.Null(Find("Assets/Broken/text.txt"));
        Assert.NotEmpty(client.TakeErrors());
    }

    [Fact]
    public void Preloading_answers_every_call_also_when_it_fails()
    {
        Pack("one.bdl", (Text, "first"));
        var answers = new List<string?>();
        foreach (var name in new[] { "one.bdl", "one.bdl", "missing.bdl" })
            BundleManager.Instance.PreloadBundle(name, bundle => answers.Add(bundle?.Name));
        client.RunUntil(() => answers.Count == 3);
        BundleManager.Instance.PreloadBundle("one.bdl", bundle => answers.Add(bundle?.Name));
        Assert.Equal([null, "one.bdl", "one.bdl", "one.bdl"], answers.Order());
    }

    [Fact]
    public void Tables_load_but_for_the_broken_one()
    {
        Assert.Empty(TableManager.Instance.GetAvatarList()!);
        client.Write("Assets/GameRes/Table/Emoji.json", "[{\"ID\": 1,}]");
        client.Write("Assets/GameRes/Table/GameTip.json", """{"v": [{"ID": 7, "Des": "a"}, {"ID": 7, "Des": "b"}]}""");
        TableManager.Instance.LoadTables();
        Assert.Contains("Emoji", Assert.Single(client.TakeErrors()));
        Assert.Null(TableManager.Instance.GetEmojiList());
        Assert.Null(TableManager.Instance.GetEmojiByID(1));
        Assert.Equal("a", TableManager.Instance.GetGameTipByID(7)!.Des);
        Assert.Equal(2, TableManager.Instance.GetGameTipList(tip => tip.ID == 7)!.Count);
        Assert.NotNull(Util.GetHeadPic(0));
    }

    private static string? Find(string path) => ResourceManager.Instance.LoadWithAssetPath<TextAsset>(path)?.Text;

    private static void Pack(string name, params (string Path, string Text)[] files)
    {
        // Write a new file instead of changing the old one, which may still be open. Updates do the same.
        var path = Path.Combine(Global.ResCachePath, name);
        File.Delete(path);
        using var file = File.Create(path);
        Bundle.Write(file, files.Select(one => (one.Path, Encoding.UTF8.GetBytes(one.Text))));
    }
}
