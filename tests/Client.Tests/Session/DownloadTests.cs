using Server;

namespace Client.Tests.Session;

/// <summary>What a start needs, from a real server of content into the cache.</summary>
public sealed class DownloadTests : IAsyncLifetime
{
    private readonly TestClient client = new();
    private readonly DirectoryInfo served = Directory.CreateTempSubdirectory("served-");
    private ParkHost host = null!;

    public async Task InitializeAsync()
    {
        var folder = served.CreateSubdirectory("android/v1").FullName;
        var list = new BundleVersionConfig();
        foreach (var (name, text) in new[] { ("android", "manifest"), ("deep/needed.bdl", "needed"), ("other.bdl", "other") })
        {
            var file = Path.Combine(folder, name);
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            File.WriteAllText(file, text);
            list.FileInfoList.Add(new BundleFileInfo { File = name, MD5 = Util.FileMD5(file), Size = text.Length, NormalStartupNeedLoad = name == "deep/needed.bdl" });
        }
        File.WriteAllBytes(Path.Combine(folder, "Version.txt"), System.Text.Json.JsonSerializer.SerializeToUtf8Bytes(list, JsonFields.Options));
        host = await ParkHost.Start(new ParkServer(new ParkServerOptions { Port = 0, ContentPort = 0, ContentFolder = served.FullName }, new TableSet()));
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
        Assert.Equal("1", Start());
        Assert.Equal("needed", File.ReadAllText(needed));
        Assert.Equal("0", Start());
        Assert.Equal(
            ["Version.txt", "android", "deep/needed.bdl"],
            Directory.EnumerateFiles(cache, "*", SearchOption.AllDirectories).Select(file => Path.GetRelativePath(cache, file).Replace('\\', '/')).Order(StringComparer.Ordinal));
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

    /// <returns>How many files had to be fetched, or what failed.</returns>
    private string Start()
    {
        // As after a clear: both lists are read anew.
        ResourceManager.Clear();
        var download = new BundleDownload(info => info.NormalStartupNeedLoad);
        FrameRoutineMgr.StartRoutine(download.Run());
        Assert.True(SpinWait.SpinUntil(() =>
        {
            client.Run();
            return download.HasFinished || download.HasFailed;
        }, 10_000));
        var report = download.HasFailed ? "ob_download_failure" : "ob_download_info";
        Assert.True(SpinWait.SpinUntil(() => client.Host.Reports.Any(sent => sent.Name == report), 5000));
        var fields = client.Host.Reports.Last(sent => sent.Name == report).Fields;
        client.Host.Reports.Clear();
        return download.HasFailed ? fields["failureBundleName"] + " failed" : fields["downloadBundleCount"];
    }
}
