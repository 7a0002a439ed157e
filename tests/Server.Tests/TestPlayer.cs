using DefProto;
using Google.Protobuf;
using Platform;

namespace Server.Tests;

/// <summary>A minimal client for tests, which only sends and receives messages.</summary>
public sealed class TestPlayer
{
    public TestPlayer(GameLink link)
    {
        Link = link;
        link.StateChanged += state => State = state;
        link.Connect("test", 0);
    }

    public GameLink Link { get; }

    public NetworkState? State { get; private set; }

    /// <summary>Sends a request and returns the reply. If the server returns an error, the test fails.</summary>
    public TReply SendRequest<TReply>(string route, IMessage message) where TReply : class, IMessage<TReply>, new()
    {
        TReply? reply = null;
        var error = "no answer";
        Link.Request<TReply>(route, message, answer => reply = answer, (code, text) => error = $"{code} {text}");
        Link.DeliverMessages();
        return reply ?? throw new Xunit.Sdk.XunitException($"{route}: {error}");
    }

    /// <summary>Sends a request and returns the server's error code, or an empty string if the server accepts the request.</summary>
    public string GetRequestError<TReply>(string route, IMessage message) where TReply : class, IMessage<TReply>, new()
    {
        string? error = null;
        Link.Request<TReply>(route, message, _ => error = "", (code, _) => error = code);
        // After a pause, the server continues on another thread.
        SpinWait.SpinUntil(
            () =>
            {
                Link.DeliverMessages();
                return error is not null;
            },
            TimeSpan.FromSeconds(1));
        return error ?? "no answer";
    }

    /// <summary>Returns a list that collects all pushes of a route from now on.</summary>
    public List<TPush> RecordPushes<TPush>(string route) where TPush : IMessage<TPush>, new()
    {
        var pushes = new List<TPush>();
        Link.SetHandler<TPush>(route, pushes.Add);
        return pushes;
    }

    /// <summary>Logs in, and creates a character if the account has none yet.</summary>
    public SCLogin LogIn(string name, string secret = "secret")
    {
        var login = SendRequest<SCLogin>(
            "gateway.connector.login", new CSLogin { Version = 25, Account = name, Password = secret, NickName = name });
        if (login.User.Roles.Count == 0)
            SendRequest<SCRoleCreate>("login.role.create", new CSRoleCreate { Avatar = 300001, NickName = name });
        return login;
    }

    public SCRoomSceneJoin JoinScene(string scene = "park") =>
        SendRequest<SCRoomSceneJoin>("game.scene.join", new CSRoomSceneJoin { SceneType = scene });
}
