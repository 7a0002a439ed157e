/*
 * Offers the speech model for download as the game does, presses the buttons of the message box
 * and looks at what ends up in the player's folder. A ParkListener serves a good and a forged file
 * from a temporary folder, while a listener that never answers keeps a download open for
 * cancelling. InitializeAsync must have loaded the start scene before a test can show a box.
 */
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
    private readonly DirectoryInfo servedFolder = Directory.CreateTempSubdirectory("served-");
    private ParkListener contentServer = null!;

    /// <summary>
    /// Worked out anew at each use, so it follows the settings of the current client.
    /// </summary>
    private static string ModelPath => Path.Combine(ClientSettings.Current.DataFolder, "speech", "model.bin");

    public async Task InitializeAsync()
    {
        File.WriteAllBytes(Path.Combine(servedFolder.FullName, "good.bin"), Content);
        // Same length, but the last byte is 7 instead of 223, so only the hash can tell it from
        // the good file.
        File.WriteAllBytes(Path.Combine(servedFolder.FullName, "forged.bin"), [.. Content[..^1], 7]);
        contentServer = await ParkListener.Start(
            new ParkServer(new ParkServerOptions { Port = 0, ContentPort = 0, ContentFolder = servedFolder.FullName }, new TableSet()));
        client.World.Scenes.TryLoad("Scene_Start");
        client.Run();
    }

    public async Task DisposeAsync()
    {
        // The client goes first, as it may still be loading from the server, and the folder goes
        // last, as the server reads from it.
        client.Dispose();
        await contentServer.DisposeAsync();
        servedFolder.Delete(recursive: true);
    }

    [Theory]
    [InlineData("good.bin", true)]
    [InlineData("forged.bin", false)]
    [InlineData("missing.bin", false)]
    [InlineData("missing.bin forged.bin good.bin", true)]
    public void Speech_model_is_saved_only_when_the_player_agrees_and_the_file_is_valid(string fileNames, bool isSaved)
    {
        var fetch = AsrModelFetch.Instance;
        // Several names become several addresses for one model, to be tried until one gives a
        // valid file.
        var addresses = Array.ConvertAll(fileNames.Split(' '), name => $"http://127.0.0.1:{contentServer.ContentPort}/{name}");
        fetch.OfferDownload(
            new AsrModel(addresses, 181, Convert.ToHexStringLower(SHA1.HashData(Content)), ModelPath));
        client.Run(0.5);
        // The offer alone must not start anything.
        Assert.False(fetch.IsRunning);
        PressButton("下载");
        Assert.True(fetch.IsRunning);
        client.RunUntil(() => !fetch.IsRunning);
        client.Run(0.1);
        // Compares the whole folder, so a partial or rejected file left behind fails too.
        Assert.Equal(isSaved ? ["model.bin"] : [], Directory.EnumerateFiles(Path.GetDirectoryName(ModelPath)!).Select(Path.GetFileName));
        // After a failure, a box must name the folder.
        Assert.Equal(
            !isSaved,
            client.World.FindAll<UIMsgBox>().Any(
                box => box.txtContent.Value.Contains(Path.GetDirectoryName(ModelPath)!, StringComparison.Ordinal)));
    }

    [Fact]
    public void Download_of_the_speech_model_can_be_cancelled_and_started_again()
    {
        using var silent = new TcpListener(IPAddress.Loopback, 0);
        silent.Start();
        var model = new AsrModel([$"http://{silent.LocalEndpoint}/model.bin"], 181, "", ModelPath);
        // The second round shows that a cancelled download leaves nothing that blocks a new one.
        for (var i = 0; i < 2; i++)
        {
            AsrModelFetch.Instance.OfferDownload(model);
            PressButton("下载");
            client.Run(1);
            // Offering the model during a download brings up the button to cancel it.
            AsrModelFetch.Instance.OfferDownload(model);
            PressButton("取消下载");
            client.RunUntil(() => !AsrModelFetch.Instance.IsRunning);
            Assert.Empty(client.World.FindAll<UIMsgBox>());
            Assert.Empty(Directory.EnumerateFiles(Path.GetDirectoryName(ModelPath)!));
        }
    }

    /// <summary>
    /// Takes the last match, as several boxes may have a button with this text.
    /// </summary>
    private void PressButton(string buttonText) =>
        client.World.FindAll<UIMsgSecondaryBtnItem>().Last(button => button.m_BtnTxt.Value == buttonText).OnBtnClick();
}
