using Server;

namespace Client.Tests.Session;

/// <summary>Tests how the game downloads its content from a server into the cache when it starts.</summary>
public sealed class DownloadTests : IAsyncLifetime
{
    private readonly TestClient client = new();
    private readonly DirectoryInfo served = Directory.CreateTempSubdirectory("served-");
    private readonly BundleVersionConfig list = new();
    private ParkListener host = null!;

    public async Task InitializeAsync()
    {
        Fill();
        host = await ParkListener.Start(
            new ParkServer(new ParkServerOptions { Port = 0, ContentPort = 0, ContentFolder = served.FullName }, new TableSet()));
        (ClientSettings.Current with { ContentServer = $"http://127.0.0.1:{host.ContentPort}/" }).Install(client.World);
    }

    public async Task DisposeAsync()
    {
        client.Dispose();
        await host.DisposeAsync();
        served.Delete(recursive: true);
    }

    [Fact]
    public void Only_what_is_missing_or_damaged_is_fetched_and_what_is_stale_goes()
    {
        var cache = Global.ResCachePath;
        var needed = Path.Combine(cache, "deep", "needed.bdl");
        Assert.Equal("2", Start());
        Assert.Equal("needed", File.ReadAllText(needed));

        File.WriteAllText(needed, "dee");
        File.WriteAllText(Path.Combine(cache, "deep", "stale.bdl"), "stale");
        File.WriteAllText(Path.Combine(cache, "other.bdl"), "oth");
        Assert.Equal("1", Start());
        Assert.Equal("needed", File.ReadAllText(needed));
        Assert.Equal("0", Start());
        Assert.Equal(
            ["Version.txt", "android", "deep/needed.bdl"],
            Directory.EnumerateFiles(cache, "*", SearchOption.AllDirectories)
                .Select(file => Path.GetRelativePath(cache, file).Replace('\\', '/'))
                .Order(StringComparer.Ordinal));
    }

    [Fact]
    public void A_file_that_is_not_the_listed_one_or_a_cache_that_takes_none_fails_the_start()
    {
        File.WriteAllText(Path.Combine(served.FullName, "android/v1/deep/needed.bdl"), "forged");
        Assert.Equal("deep/needed.bdl failed", Start());
        Assert.False(File.Exists(Path.Combine(Global.ResCachePath, "deep", "needed.bdl")));

        Directory.Delete(Global.ResCachePath, recursive: true);
        File.WriteAllText(Global.ResCachePath, "in the way");
        Assert.Equal("Version.txt failed", Start());
        Assert.NotEmpty(client.TakeErrors());
    }

    [Fact]
    public void On_a_visit_the_game_plays_with_its_own_content()
    {
        const string Window = "Assets/Test/window.txt";
        Serve("ui.bdl", stream => Bundle.Write(stream, [(Window, "own"u8.ToArray())]), isNeeded: true);
        var built = Directory.CreateTempSubdirectory("built-").FullName;
        foreach (var name in new[] { "Version.txt", "ui.bdl" })
            File.Copy(Path.Combine(served.FullName, "android/v1", name), Path.Combine(built, name));
        client.Host.Visited = new ParkAddress("192.0.2.1");
        (ClientSettings.Current with { OwnVersionFile = Path.Combine(built, "Version.txt") }).Install(client.World);
        Assert.Equal("0", Start());
        Assert.False(ResourceManager.Instance.IsOtherBuild);

        Serve("ui.bdl", stream => Bundle.Write(stream, [(Window, "the friend's"u8.ToArray())]), isNeeded: true);
        Serve("more.bdl", stream => stream.WriteByte(0), isNeeded: true);
        Assert.Equal("0", Start());
        Assert.True(ResourceManager.Instance.IsOtherBuild);
        Assert.True(BundleManager.Instance.GetAssetBundle("ui.bdl", true)!.TryRead(Window, out var text));
        Assert.Equal("own"u8, text.Span);
        Assert.Null(BundleManager.Instance.GetAssetBundle("more.bdl", true));
        Assert.Empty(Directory.GetFileSystemEntries(ClientSettings.Current.DataFolder));
        Directory.Delete(built, recursive: true);
    }

    /// <summary>Avatars that only the losers of duels wear, and avatars from the shop, aren't downloaded when the game starts.</summary>
    [Fact]
    public void Looks_are_fetched_when_somebody_wears_them()
    {
        var content = new FolderSource(Stage.ContentFolder);
        bool IsFetched(string path) => StartTests.FetchedWhenNeeded.Any(path.StartsWith);
        foreach (var bundle in new[] { "avatar_punish.bdl", "avatar_shop.bdl" })
            Serve(
                bundle,
                stream =>
                    Bundle.Write(
                        stream,
                        content.Paths.Where(IsFetched).Select(
                            path => (path, content.TryRead(path, out var bytes) ? bytes.ToArray() : []))));
        client.World.Assets.Remove(client.World.Assets.Sources[0]);
        client.World.Assets.Add(new FilteredSource(content, path => !IsFetched(path)));
        Assert.Equal("2", Start());
        Crowd.Join(2);
        var (loser, dandy) = (GameManager.Instance.GetPlayer(1)!, GameManager.Instance.GetPlayer(2)!);
        var (before, plain) = (loser.avatarObject, dandy.avatarObject);

        loser.SetDuelPunishAvatar(900001);
        loser.IsInDuelPunish = true;
        dandy.SetAvatar(300005, force: false);
        client.RunUntil(() => loser.avatarObject != before && dandy.avatarObject != plain);
    }

    /// <summary>Runs the download that belongs to the start of the game.</summary>
    /// <returns>The number of downloaded files, or which file has failed.</returns>
    private string Start()
    {
        // Forget both lists of files, so that they are read again.
        ResourceManager.Clear();
        var download = new BundleDownload(info => info.NormalStartupNeedLoad);
        FrameRoutineMgr.StartRoutine(download.Run());
        client.RunUntil(() => download.HasFinished || download.HasFailed);
        var report = download.HasFailed ? "ob_download_failure" : "ob_download_info";
        Patience.Until(() => client.Host.Reports.Any(sent => sent.Name == report));
        var fields = client.Host.Reports.Last(sent => sent.Name == report).Fields;
        client.Host.Reports.Clear();
        return download.HasFailed ? fields["failureBundleName"] + " failed" : fields["downloadBundleCount"];
    }

    private void Fill()
    {
        Serve("android", stream => Bundle.Write(stream, [("manifest", "{}"u8.ToArray())]));
        Serve("deep/needed.bdl", stream => stream.Write("needed"u8), isNeeded: true);
        Serve("other.bdl", stream => stream.Write("other"u8));
    }

    /// <summary>Puts a file on the content server, and adds it to the server's list of files.</summary>
    private void Serve(string name, Action<Stream> write, bool isNeeded = false)
    {
        var file = Path.Combine(served.FullName, "android/v1", name);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        using (var stream = File.Create(file)) write(stream);
        var size = new FileInfo(file).Length;
        List(new BundleFileInfo { File = name, MD5 = Util.FileMD5(file), Size = size, NormalStartupNeedLoad = isNeeded });
    }

    private void List(BundleFileInfo info)
    {
        list.FileInfoList.RemoveAll(known => known.File == info.File);
        list.FileInfoList.Add(info);
        File.WriteAllBytes(
            Path.Combine(served.FullName, "android/v1/Version.txt"),
            System.Text.Json.JsonSerializer.SerializeToUtf8Bytes(list, JsonFields.Options));
    }
}
