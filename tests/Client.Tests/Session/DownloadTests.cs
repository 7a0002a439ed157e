/*
 * Runs the game's start-up download against a real content server on this machine. InitializeAsync
 * fills a temporary folder, starts the server on it and points the client's settings there. The
 * tests change the served files through AddFile, which also rewrites the server's file list, or
 * directly when the list should not match. DownloadInitialFiles then runs the download and reads
 * the outcome from the reports that the client sends to its host app.
 */
using Server;

namespace Client.Tests.Session;

/// <summary>Tests how the game downloads its content from a server into the cache when it starts.</summary>
public sealed class DownloadTests : IAsyncLifetime
{
    private readonly TestClient client = new();
    private readonly DirectoryInfo servedFolder = Directory.CreateTempSubdirectory("served-");
    /// <summary>
    /// The served Version.txt is written from this object by AddToServerFileList. A change made
    /// here, such as a new ContentHash, reaches the server only with the next AddFile.
    /// </summary>
    private readonly BundleVersionConfig fileList = new();
    private ParkListener contentServer = null!;

    public async Task InitializeAsync()
    {
        AddInitialFilesToServer();
        // Port 0 lets the system choose free ports, so the client's settings can be made only
        // after the server has started.
        contentServer = await ParkListener.Start(
            new ParkServer(new ParkServerOptions { Port = 0, ContentPort = 0, ContentFolder = servedFolder.FullName }, new TableSet()));
        (ClientSettings.Current with { ContentServer = $"http://127.0.0.1:{contentServer.ContentPort}/" }).ApplyTo(client.World);
    }

    public async Task DisposeAsync()
    {
        // The client goes first and the folder last, so that nothing is taken away while something
        // still uses it.
        client.Dispose();
        await contentServer.DisposeAsync();
        servedFolder.Delete(recursive: true);
    }

    [Fact]
    public void Missing_or_damaged_files_are_downloaded_and_outdated_ones_deleted_when_the_game_starts()
    {
        var cache = Global.ResCachePath;
        var needed = Path.Combine(cache, "deep", "needed.bdl");
        // The server has three files, but other.bdl isn't marked as needed, so only android and
        // deep/needed.bdl are downloaded.
        Assert.Equal("2", DownloadInitialFiles());
        Assert.Equal("needed", File.ReadAllText(needed));

        // Prepares three cases: a needed file that is damaged, one that the server doesn't list,
        // and a damaged one that is listed but not needed at the start. Only the first is
        // downloaded again, and the other two must be gone from the cache afterwards.
        File.WriteAllText(needed, "dee");
        File.WriteAllText(Path.Combine(cache, "deep", "stale.bdl"), "stale");
        File.WriteAllText(Path.Combine(cache, "other.bdl"), "oth");
        Assert.Equal("1", DownloadInitialFiles());
        Assert.Equal("needed", File.ReadAllText(needed));
        Assert.Equal("0", DownloadInitialFiles());
        Assert.Equal(
            ["Version.txt", "android", "deep/needed.bdl"],
            Directory.EnumerateFiles(cache, "*", SearchOption.AllDirectories)
                .Select(file => Path.GetRelativePath(cache, file).Replace('\\', '/'))
                .Order(StringComparer.Ordinal));
    }

    [Fact]
    public void Download_fails_when_a_file_is_forged_or_the_cache_is_not_writable()
    {
        // Bypasses AddFile, so the list keeps the hash of the real content. "forged" has six
        // letters like "needed", so the size matches and only the hash gives it away.
        File.WriteAllText(Path.Combine(servedFolder.FullName, "android/v1/deep/needed.bdl"), "forged");
        Assert.Equal("deep/needed.bdl failed", DownloadInitialFiles());
        Assert.False(File.Exists(Path.Combine(Global.ResCachePath, "deep", "needed.bdl")));

        Directory.Delete(Global.ResCachePath, recursive: true);
        // A file in place of the cache folder makes writing fail even for a user with full rights.
        File.WriteAllText(Global.ResCachePath, "in the way");
        Assert.Equal("Version.txt failed", DownloadInitialFiles());
        Assert.NotEmpty(client.TakeErrors());
    }

    [Fact]
    public void Game_uses_its_own_content_in_a_friends_park()
    {
        const string Window = "Assets/Test/window.txt";
        // Must be set before AddFile, which writes it into the served list.
        fileList.ContentHash = "own";
        AddFile("ui.bdl", stream => Bundle.Write(stream, [(Window, "own"u8.ToArray())]), isNeeded: true);
        // This folder plays the content that came with the client's own game. It is copied before
        // the served ui.bdl changes, so it keeps the version that says "own".
        var built = Directory.CreateTempSubdirectory("built-").FullName;
        foreach (var name in new[] { "Version.txt", "ui.bdl" })
            File.Copy(Path.Combine(servedFolder.FullName, "android/v1", name), Path.Combine(built, name));
        client.HostApp.VisitedPark = new ParkAddress("127.0.0.1", contentServer.Port);
        (ClientSettings.Current with { PackedVersionFile = Path.Combine(built, "Version.txt") }).ApplyTo(client.World);

        // The bundles of the same version differ if the friend's computer has other fonts.
        AddFile("ui.bdl", stream => Bundle.Write(stream, [(Window, "the friend's"u8.ToArray())]), isNeeded: true);
        // The served ui.bdl now has other bytes, but ContentHash is still "own" on both sides. So
        // it counts as the same build, and nothing is downloaded.
        Assert.Equal("0", DownloadInitialFiles());
        Assert.False(ResourceManager.Instance.IsOtherBuild);

        // Now the hashes differ, so the park runs another build. The client must still read its
        // own ui.bdl and download nothing, and more.bdl, which only the server has, can't be
        // found.
        fileList.ContentHash = "the friend's";
        AddFile("more.bdl", stream => stream.WriteByte(0), isNeeded: true);
        Assert.Equal("0", DownloadInitialFiles());
        Assert.True(ResourceManager.Instance.IsOtherBuild);
        Assert.True(BundleManager.Instance.GetAssetBundle("ui.bdl", true)!.TryRead(Window, out var text));
        Assert.Equal("own"u8, text.Span);
        Assert.Null(BundleManager.Instance.GetAssetBundle("more.bdl", true));
        Assert.Empty(Directory.GetFileSystemEntries(ClientSettings.Current.DataFolder));
        Directory.Delete(built, recursive: true);
    }

    /// <summary>Avatars from the shop aren't downloaded when the game starts.</summary>
    [Fact]
    public void Avatar_is_downloaded_when_a_player_first_wears_it()
    {
        var content = new FolderSource(Stage.ContentFolder);
        bool IsDownloadedLater(string path) => StartTests.FoldersDownloadedLater.Any(path.StartsWith);
        // Neither bundle is marked as needed, so the start-up download below still fetches just
        // the two initial files.
        foreach (var bundle in new[] { "avatar_punish.bdl", "avatar_shop.bdl" })
            AddFile(
                bundle,
                stream =>
                    Bundle.Write(
                        stream,
                        content.Paths.Where(IsDownloadedLater).Select(
                            path => (path, content.TryRead(path, out var bytes) ? bytes.ToArray() : []))));
        // Takes the avatars out of the local content, so that they can come only from the bundles
        // on the server.
        client.World.Assets.Remove(client.World.Assets.Sources[0]);
        client.World.Assets.Add(new FilteredSource(content, path => !IsDownloadedLater(path)));
        Assert.Equal("2", DownloadInitialFiles());
        Crowd.AddPlayers(2);
        var (loser, customer) = (GameManager.Instance.GetPlayer(1)!, GameManager.Instance.GetPlayer(2)!);
        var (before, plain) = (loser.avatarObject, customer.avatarObject);

        loser.SetDuelPunishAvatar(900001);
        loser.IsInDuelPunish = true;
        customer.SetAvatar(300005, forceReload: false);
        // Compares with the objects from before the change, so both players must have got a new
        // avatar.
        client.RunUntil(() => loser.avatarObject != before && customer.avatarObject != plain);
    }

    /// <summary>Downloads the files that the game needs when it starts. Returns how many were downloaded, or which one failed.</summary>
    private string DownloadInitialFiles()
    {
        // Discard the loaded lists of files, so that the client reads them again.
        ResourceManager.Clear();
        var download = new BundleDownload(info => info.NormalStartupNeedLoad);
        FrameRoutineMgr.StartRoutine(download.Run());
        client.RunUntil(() => download.HasFinished || download.HasFailed);
        var report = download.HasFailed ? "ob_download_failure" : "ob_download_info";
        // The report can arrive from another thread after the routine has ended, so this waits in
        // real time without running frames.
        Patience.WaitUntil(() => client.HostApp.Reports.Any(sent => sent.Name == report));
        var fields = client.HostApp.Reports.Last(sent => sent.Name == report).Fields;
        // Otherwise the next call could take this report for its own and return an old result.
        client.HostApp.Reports.Clear();
        return download.HasFailed ? fields["failureBundleName"] + " failed" : fields["downloadBundleCount"];
    }

    private void AddInitialFilesToServer()
    {
        AddFile("android", stream => Bundle.Write(stream, [("manifest", "{}"u8.ToArray())]));
        AddFile("deep/needed.bdl", stream => stream.Write("needed"u8), isNeeded: true);
        AddFile("other.bdl", stream => stream.Write("other"u8));
    }

    /// <summary>Puts a file on the content server, and adds it to the server's list of files.</summary>
    private void AddFile(string name, Action<Stream> writeContent, bool isNeeded = false)
    {
        var file = Path.Combine(servedFolder.FullName, "android/v1", name);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        // The braces close the file before its size and hash are taken, so that all of its content
        // counts.
        using (var stream = File.Create(file)) writeContent(stream);
        var size = new FileInfo(file).Length;
        AddToServerFileList(new BundleFileInfo { File = name, MD5 = Util.FileMD5(file), Size = size, NormalStartupNeedLoad = isNeeded });
    }

    private void AddToServerFileList(BundleFileInfo info)
    {
        // Replaces an entry of the same name, so a file that is served anew, such as ui.bdl, is
        // listed once with its new hash.
        fileList.FileInfoList.RemoveAll(known => known.File == info.File);
        fileList.FileInfoList.Add(info);
        File.WriteAllBytes(
            Path.Combine(servedFolder.FullName, "android/v1/Version.txt"),
            System.Text.Json.JsonSerializer.SerializeToUtf8Bytes(fileList, JsonFields.Options));
    }
}
