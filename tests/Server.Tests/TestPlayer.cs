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
    public TReply Ask<TReply>(string route, IMessage message) where TReply : class, IMessage<TReply>, new()
    {
        TReply? reply = null;
        var error = "no answer";
        Link.Request<TReply>(route, message, answer => reply = answer, (code, text) => error = $"{code} {text}");
        Link.Deliver();
        return reply ?? throw new Xunit.Sdk.XunitException($"{route}: {error}");
    }

    /// <summary>Sends a request that the server should reject, and returns the error code.</summary>
    public string Refused<TReply>(string route, IMessage message) where TReply : class, IMessage<TReply>, new()
    {
        var error = "";
        Link.Request<TReply>(route, message, null, (code, _) => error = code);
        Link.Deliver();
        return error;
    }

    /// <summary>Returns a list that collects all pushes of a route from now on.</summary>
    public List<TPush> Hear<TPush>(string route) where TPush : IMessage<TPush>, new()
    {
        var heard = new List<TPush>();
        Link.On<TPush>(route, heard.Add);
        return heard;
    }

    /// <summary>Logs in, and creates a character if the account has none yet.</summary>
    public SCLogin Enter(string name, string secret = "secret")
    {
        var login = Ask<SCLogin>(
            "gateway.connector.login", new CSLogin { Version = 25, Account = name, Password = secret, NickName = name });
        if (login.User.Roles.Count == 0) Ask<SCRoleCreate>("login.role.create", new CSRoleCreate { Avatar = 300001, NickName = name });
        return login;
    }

    public SCRoomSceneJoin Join(string scene = "park") =>
        Ask<SCRoomSceneJoin>("game.scene.join", new CSRoomSceneJoin { SceneType = scene });
}
