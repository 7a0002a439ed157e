using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using Platform;
using Server;

namespace Client.Tests.Social;

/// <summary>Tests the download of the speech recognition model from a server into the player's folder.</summary>
public sealed class AsrModelTests : IAsyncLifetime
{
    private static readonly byte[] Content = [.. Enumerable.Range(0, 300_000).Select(i => (byte)i)];

    private readonly TestClient client = new();
    private readonly DirectoryInfo served = Directory.CreateTempSubdirectory("served-");
    private ParkListener host = null!;

    private static string Kept => Path.Combine(ClientSettings.Current.DataFolder, "speech", "model.bin");

    public async Task InitializeAsync()
    {
        File.WriteAllBytes(Path.Combine(served.FullName, "good.bin"), Content);
        File.WriteAllBytes(Path.Combine(served.FullName, "forged.bin"), [.. Content[..^1], 7]);
        host = await ParkListener.Start(
            new ParkServer(new ParkServerOptions { Port = 0, ContentPort = 0, ContentFolder = served.FullName }, new TableSet()));
        client.World.Scenes.Load("Scene_Start");
        client.Run();
    }

    public async Task DisposeAsync()
    {
        client.Dispose();
        await host.DisposeAsync();
        served.Delete(recursive: true);
    }

    [Theory]
    [InlineData("good.bin", true)]
    [InlineData("forged.bin", false)]
    [InlineData("missing.bin", false)]
    [InlineData("missing.bin forged.bin good.bin", true)]
    public void Only_the_right_model_is_kept_and_only_when_the_player_wants_it(string names, bool isKept)
    {
        var fetch = AsrModelFetch.Instance;
        var addresses = Array.ConvertAll(names.Split(' '), name => $"http://127.0.0.1:{host.ContentPort}/{name}");
        fetch.Offer(
            new AsrModel(addresses, 181, Convert.ToHexStringLower(SHA1.HashData(Content)), Kept));
        client.Run(0.5);
        Assert.False(fetch.IsRunning);
        Press("下载");
        Assert.True(fetch.IsRunning);
        client.RunUntil(() => !fetch.IsRunning);
        client.Run(0.1);
        Assert.Equal(isKept ? ["model.bin"] : [], Directory.EnumerateFiles(Path.GetDirectoryName(Kept)!).Select(Path.GetFileName));
        Assert.Equal(
            !isKept,
            client.World.FindAll<UIMsgBox>().Any(
                box => box.txtContent.Value.Contains(Path.GetDirectoryName(Kept)!, StringComparison.Ordinal)));
    }

    [Fact]
    public void A_download_that_takes_too_long_can_be_given_up_and_begun_again()
    {
        using var silent = new TcpListener(IPAddress.Loopback, 0);
        silent.Start();
        var model = new AsrModel([$"http://{silent.LocalEndpoint}/model.bin"], 181, "", Kept);
        for (var i = 0; i < 2; i++)
        {
            AsrModelFetch.Instance.Offer(model);
            Press("下载");
            client.Run(1);
            AsrModelFetch.Instance.Offer(model);
            Press("取消下载");
            client.RunUntil(() => !AsrModelFetch.Instance.IsRunning);
            Assert.Empty(client.World.FindAll<UIMsgBox>());
            Assert.Empty(Directory.EnumerateFiles(Path.GetDirectoryName(Kept)!));
        }
    }

    private void Press(string words) =>
        client.World.FindAll<UIMsgSecondaryBtnItem>().Last(button => button.m_BtnTxt.Value == words).OnBtnClick();
}
