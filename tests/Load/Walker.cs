using DefProto;
using Platform;

namespace Load;

/// <summary>A client that walks in circles, uploads its place ten times a second, and looks at the others.</summary>
internal sealed class Walker(string name)
{
    private static readonly TimeSpan UploadTime = TimeSpan.FromMilliseconds(100);

    private int frames;

    public bool IsWalking { get; private set; }

    public int Frames => frames;

    public void Forget() => frames = 0;

    public async Task Walk(int port, CancellationToken cancel)
    {
        using var link = new GameLink(new TcpLineMaker(new KnownServers("")), TimeProvider.System);
        link.StateChanged += state =>
        {
            if (state == NetworkState.Connected) Enter(link);
            else Fail(state.ToString(), "");
        };
        link.On<SCSceneUpdate>("room.scene.update", _ => frames++);
        link.Connect("127.0.0.1", port);
        using var timer = new PeriodicTimer(UploadTime);
        try
        {
            for (var step = 0; await timer.WaitForNextTickAsync(cancel); step++)
            {
                link.Deliver();
                if (IsWalking) Move(link, step);
            }
        }
        catch (OperationCanceledException)
        {
            // Enough walked.
        }
    }

    private void Enter(GameLink link) => link.Request<SCLogin>(
        "gateway.connector.login",
        new CSLogin { Version = 25, Account = name, Password = name, NickName = name },
        _ => link.Request<SCRoomSceneJoin>("game.scene.join", new CSRoomSceneJoin { SceneType = "park" }, _ => IsWalking = true, Fail),
        Fail);

    private void Move(GameLink link, int step)
    {
        var (sin, cos) = MathF.SinCos(step * 0.05f);
        link.Notify("room.player.update", new CSPlayerUpdate
        {
            Transform = new PlayerTransform
            {
                Position = new Vector3 { X = sin * 10, Y = 0.1f, Z = cos * 10 }, Rotation = step % 360, Speed = 3
            },
        });
    }

    private void Fail(string code, string message)
    {
        IsWalking = false;
        Console.Error.WriteLine($"{name}: {code} {message}");
    }
}
