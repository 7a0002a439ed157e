using DefProto;
using Platform;

namespace Load;

/// <summary>A simulated client that walks in circles and reports its position with each step.</summary>
internal sealed class Walker
{
    private readonly GameLink link = new(new TcpConnector(new KnownServers("")), TimeProvider.System);
    private readonly string name;
    private readonly string computerKey;
    private int step;
    private int sceneUpdates;

    public Walker(string name, string computerKey)
    {
        (this.name, this.computerKey) = (name, computerKey);
        link.StateChanged += state =>
        {
            if (state == NetworkState.Connected) LogIn();
            else StopAndPrintFailure(state.ToString(), "");
        };
        link.SetHandler<SCSceneUpdate>("room.scene.update", _ => sceneUpdates++);
    }

    public bool IsWalking { get; private set; }

    public int SceneUpdateCount => sceneUpdates;

    public void ResetSceneUpdateCount() => sceneUpdates = 0;

    public void Connect(int port) => link.Connect("127.0.0.1", port);

    public void HandleMessagesAndMove()
    {
        link.DeliverMessages();
        if (IsWalking) SendNextPosition();
    }

    private void LogIn() => link.Request<SCLogin>(
        "gateway.connector.login",
        new CSLogin { Version = 25, Account = name, Password = name, NickName = name, ComputerKey = computerKey },
        _ => link.Request<SCRoomSceneJoin>(
            "game.scene.join", new CSRoomSceneJoin { SceneType = "park" }, _ => IsWalking = true, StopAndPrintFailure),
        StopAndPrintFailure);

    private void SendNextPosition()
    {
        var (sin, cos) = MathF.SinCos(++step * 0.05f);
        link.Notify("room.player.update", new CSPlayerUpdate
        {
            Transform = new PlayerTransform
            {
                Position = new Vector3 { X = sin * 10, Y = 0.1f, Z = cos * 10 }, Rotation = step % 360, Speed = 3
            },
        });
    }

    private void StopAndPrintFailure(string code, string message)
    {
        IsWalking = false;
        Console.Error.WriteLine($"{name}: {code} {message}");
    }
}
