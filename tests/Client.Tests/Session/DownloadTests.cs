using Server;

namespace Client.Tests.Session;

/// <summary>What a start needs, from a real server of content into the cache.</summary>
public sealed class DownloadTests : IAsyncLifetime
{
    private readonly TestClient client = new();
    private readonly DirectoryInfo served = Directory.CreateTempSubdirectory("served-");
    private readonly BundleVersionConfig list = new();
    private ParkHost host = null!;

    public async Task InitializeAsync()
    {
        Fill();
        host = await ParkHost.Start(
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

    /// <summary>What the friend's list has in place of an honest file. Only the first two can be made, and come.</summary>
    [Theory]
    [InlineData("deep/needed.bdl/x")]
    [InlineData("android.new/x")]
    [InlineData("./other.bdl")]
    [InlineData("../account.json")]
    [InlineData("a\0b")]
    [InlineData("Version.txt")]
    [InlineData("huge.bdl", 2_000_000_000)]
    public void Whatever_a_friends_park_names_the_own_one_opens_as_before(string name, long size = 1)
    {
        Assert.Equal("2", Start());
        var own = Look();
        Clear();
        Serve("android", stream => Bundle.Write(stream, []));
        if (name.EndsWith("/x", StringComparison.Ordinal)) Serve(name, stream => stream.WriteByte(0), isNeeded: true);
        else List(new BundleFileInfo { File = name, MD5 = new string('0', 32), Size = size, NormalStartupNeedLoad = true });
        client.Host.Visited = new ParkAddress("192.0.2.1");
        Assert.Equal(name.EndsWith("/x", StringComparison.Ordinal) ? "2" : "Version.txt failed", Start());

        client.Host.Visited = null;
        Clear();
        Fill();
        Assert.Equal("0", Start());
        Assert.Equal(own, Look());

        string Look() => string.Join(
            '\n',
            new DirectoryInfo(Global.ResCachePath).GetFiles("*", SearchOption.AllDirectories)
                .Select(file => $"{file} {File.ReadAllText(file.FullName)}")
                .Order());

        void Clear()
        {
            served.Delete(recursive: true);
            list.FileInfoList.Clear();
        }
    }

    [Fact]
    public void Friends_parks_send_only_what_is_not_here_yet_and_the_oldest_is_forgotten()
    {
        const string Needed = "deep/needed.bdl";
        Assert.Equal("2", Start());
        var own = Path.Combine(Global.ResCachePath, Needed);
        Assert.Equal("0", Visit(1));
        Serve(Needed, stream => stream.Write("newer"u8), isNeeded: true);
        Assert.Equal("1", Visit(1));
        Assert.Equal(("needed", "newer"), (File.ReadAllText(own), File.ReadAllText(Path.Combine(Global.ResCachePath, Needed))));
        for (var friend = 2; friend < 6; friend++) Assert.Equal("0", Visit(friend));
        // Only the first one's folder had it.
        Assert.Equal("1", Visit(6));

        string Visit(int friend)
        {
            client.Host.Visited = new ParkAddress($"192.0.2.{friend}");
            return Start();
        }
    }

    [Fact]
    public void A_friends_park_sends_no_more_than_there_is_room_for()
    {
        client.Host.Visited = new ParkAddress("192.0.2.1");
        ParkFolder.Prepare();
        for (var i = 0; i < ParkFolder.MostFiles; i++) Keep(i, 1);
        Assert.Throws<IOException>(() => Keep(ParkFolder.MostFiles, 1));
        client.Host.Visited = new ParkAddress("192.0.2.2");
        ParkFolder.Prepare();
        Assert.Throws<IOException>(() => Keep(0, (int)ParkFolder.LargestSum + 1));
        client.Host.Visited = null;
        Keep(0, (int)ParkFolder.LargestSum + 1);

        static void Keep(int number, int size) => ParkFolder.Write(Path.Combine(Global.ResCachePath, $"{number}"), new byte[size]);
    }

    /// <summary>As a visit has left it in earlier versions.</summary>
    [Fact]
    public void A_spoiled_folder_is_cleared_before_the_own_park_opens()
    {
        Assert.Equal("2", Start());
        var data = ClientSettings.Current.DataFolder;
        string[] strays = ["res_cache/other.bdl/x", "res_cache/android.new/deep/x", "res_cache/f1.bdl", "GuideTaskPhoto/guide_task_1.png"];
        foreach (var stray in strays)
        {
            Directory.CreateDirectory(Path.GetDirectoryName(Path.Combine(data, stray))!);
            File.WriteAllText(Path.Combine(data, stray), "in the way");
        }
        ParkFolder.ClearAway(data, list);
        Assert.Equal(
            ["res_cache", "res_cache/Version.txt", "res_cache/android", "res_cache/deep", "res_cache/deep/needed.bdl"],
            Directory.EnumerateFileSystemEntries(data, "*", SearchOption.AllDirectories)
                .Select(path => Path.GetRelativePath(data, path).Replace('\\', '/'))
                .Order(StringComparer.Ordinal));
    }

    /// <summary>No start brings what the loser of a duel looks like, nor the looks that are for sale.</summary>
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
        client.World.Assets.Add(new PartSource(content, path => !IsFetched(path)));
        Assert.Equal("2", Start());
        Crowd.Join(2);
        var (loser, dandy) = (GameManager.Instance.GetPlayer(1)!, GameManager.Instance.GetPlayer(2)!);
        var (before, plain) = (loser.avatarObject, dandy.avatarObject);

        loser.SetDuelPunishAvatar(900001);
        loser.IsInDuelPunish = true;
        dandy.SetAvatar(300005, force: false);
        client.RunUntil(() => loser.avatarObject != before && dandy.avatarObject != plain);
    }

    /// <returns>How many files had to be fetched, or what failed.</returns>
    private string Start()
    {
        // As after a clear: both lists are read anew.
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

    /// <summary>Puts a file on the server and into its list.</summary>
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
