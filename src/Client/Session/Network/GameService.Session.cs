/*
 * Sends the session's requests through Ask and turns the replies into shared state before the
 * caller's callback runs. Login sets isLogin, the account, the clock and the voice signature;
 * JoinScene sets the host, voice channels and scene info. Answers arrive later through the message
 * pump, but without a connection Ask calls the error callback at once, before the method returns.
 * A request without an error callback therefore fails without telling its caller.
 */
using DefProto;

namespace GameServer;

/// <summary>Requests to the server for logging in, changing the player's role, entering scenes, and synchronising the clock.</summary>
public sealed partial class GameService
{
    /// <summary>The server's signature that allows the player to enter voice rooms.</summary>
    public string VoiceSignature { get; private set; } = "";

    /// <summary>The error code for players who have to wait, because too many new ones come from their network.</summary>
    private const string TooManyNewPlayers = "OBE-011";

    /// <summary>
    /// Follows only the latest JoinScene. It is null if there was no connection to send through,
    /// and a request from a replaced connection no longer counts as pending, so IsEnteringScene
    /// can't get stuck on an old link.
    /// </summary>
    private SentRequest? entry;

    /// <summary>Whether the player is entering a scene, and the server hasn't answered yet.</summary>
    public bool IsEnteringScene => IsPending(entry);

    /// <summary>Logs in with the player's data from the host app.</summary>
    /// <param name="scene">The type of the first scene, or empty to let the server choose.</param>
    public void Login(CSLogin.Types.Type type, string scene, Action<SCLogin> succ, Action<string, string>? error)
    {
        var host = HostAppInfo.Instance;
        // Begins with the stored credentials, and the values below take precedence where both set
        // a field. Protobuf rejects null for strings and map values, so the strings from the host
        // app must at least be empty.
        var message = new CSLogin(ClientSettings.Current.HostApp.Credentials)
        {
            PlatformId = PlatformCompatManager.PlatformName,
            FamilyId = host.familyID,
            NickName = host.nick_name,
            Sex = ClientSettings.Current.HostApp.Sex,
            RtcAppId = host.rtcAppid,
            Version = Global.VERSION,
            ExtraInfo = host.comParam,
            TestPort = host.httpPortForDebug,
            ClientType = host.client_type,
            Biz = host.biz,
            SourceType = host.sourceType,
            SourceId = host.sourceID,
            Scene = new DefProto.Scene { SceneType = scene },
            Type = (int)type,
            CommunityServerId = host.serverId,
            CommunityId = host.communityId,
            ExtraParams =
            {
                [(int)CSLogin.Types.ExtraParam.ImRoomId] = host.imRoomId,
                [(int)CSLogin.Types.ExtraParam.SourceScene] = host.sourceScene.ToString(),
                [(int)CSLogin.Types.ExtraParam.FamilyTeamId] = host.familyTeamId,
                [(int)CSLogin.Types.ExtraParam.RoomId] = host.pubRoomId,
                [(int)CSLogin.Types.ExtraParam.SceneType] = host.fk_sceneType,
            },
            PlatformParams =
            {
                [(int)CSLogin.Types.PlatformParam.ServerClientUrl] = host.hostBaseUrlC,
                [(int)CSLogin.Types.PlatformParam.ServerBusinessUrl] = host.hostBaseUrlB,
            },
        };
        // Read before sending, because SyncServerMilliseconds needs it beside the server's time.
        // Read in the callback, it would leave out the time that the answer took.
        var asked = World.Current.Time.RealNow;
        Ask<SCLogin>("gateway.connector.login", message, reply =>
        {
            // This flag alone isn't enough for IsLogin, which also needs ConnectOk. It is cleared
            // when the connection ends or is torn down, so each new connection needs a new login.
            isLogin = true;
            // An empty account in the reply means keeping the one that was sent.
            host.account = reply.Account.Length > 0 ? reply.Account : message.Account;
            ClientSettings.Current.HostApp.SaveAccountName(reply.Account);
            TimeUtil.SyncServerMilliseconds(reply.ServerCurTime, asked);
            VoiceSignature = reply.RtcSign;
            succ(reply);
        }, (code, text) =>
        {
            // Waiting isn't reported as an error: neither callback runs until a later attempt
            // ends. The retry runs the whole method again, so it reads the host's data and the
            // time anew.
            if (code == TooManyNewPlayers) ParkConnection.WaitForTurn(() => Login(type, scene, succ, error));
            else error?.Invoke(code, text);
        });
    }

    /// <summary>Requests the player's data from the server again.</summary>
    public void RefreshUserInfo(Action<SCLogin> succ, Action<string, string>? error) =>
        Ask<SCLogin>("login.user.refresh", new CSLoginRefresh(), reply =>
        {
            VoiceSignature = reply.RtcSign;
            succ(reply);
        }, error);

    public void CreateAvatar(int avatar_uid, string name, Action<RoleData> succ, Action<string, string>? error) =>
        Ask<SCRoleCreate>(
            "login.role.create", new CSRoleCreate { Avatar = avatar_uid, NickName = name }, reply =>
                succ(RoleData.From(reply.Role)), error);

    /// <summary>
    /// The sex comes from DataManager, not from the caller, so a change to it must be stored there
    /// first. Callers get the role from the reply, which may differ from what they asked for.
    /// </summary>
    public void UpdateRole(long uid, string nickName, int avatar, Action<RoleData> succ, Action<string, string>? error = null)
    {
        var message = new CSRoleUpdate
        {
            Role = new Role { Uid = uid, NickName = nickName, Avatar = avatar },
            Sex = DataManager.Instance.Sex,
        };
        Ask<CSRoleUpdate>("login.role.update", message, reply => succ(RoleData.From(reply.Role)), error);
    }

    public void JoinScene(
        long scene_uid, string sceneType, Action<IList<DefProto.Player>, IList<DefProto.SceneObject>> succ, Action<string, string>? error)
    {
        entry = Ask<SCRoomSceneJoin>("game.scene.join", new CSRoomSceneJoin { SceneUid = scene_uid, SceneType = sceneType }, reply =>
        {
            // A reply without details becomes an empty SceneInfo, so the host's uid is 0 and succ
            // receives an empty list of objects instead of null.
            var detail = reply.SceneDetail ?? new SceneInfo();
            DataManager.Instance.SetHostUID(detail.HostPlayerUid);
            GuestVoiceManager.Instance.ClearVoiceChannelInfos();
            NetMessageSystem.Instance.SyncAllVoiceChannelInfos(reply.Channels);
            SceneMan.Instance.UpdateSceneInfo(sceneType, detail);
            // Comes last, so that the caller finds the host, the voice channels and the scene info
            // already updated.
            succ(reply.Players, detail.Objs);
        }, error);
    }

    /// <summary>
    /// The number passed to succ is always 0 and says nothing about the reply. Failures reach only
    /// the error callback.
    /// </summary>
    public void ExitScene(Action<int>? succ = null, Action<string, string>? error = null) =>
        Ask<SCRoomSceneExit>("room.scene.exit", new CSRoomSceneExit(), _ => succ?.Invoke(0), error);

    public void FetchSceneList(Action<List<long>> succ, Action<string, string>? error) =>
        Ask<SCSceneList>("game.scene.list", new CSSceneList(), reply => succ([.. reply.List.Select(scene => scene.SceneUid)]), error);

    public void GetParkNotice(Action<string>? succ, Action<string, string>? error = null) =>
        Ask<SCRoomSceneNotice>("room.scene.notice", new CSRoomSceneNotice(), reply => succ?.Invoke(reply.Content), error);

    /// <summary>Pings the server, and synchronises the clock with it.</summary>
    public void Ping(Action succ, Action? error)
    {
        // Taken before sending, as in Login, so that the clock can be synchronised with the time
        // of the request. The clock is set before succ runs, and the error's code and text are
        // dropped.
        var asked = World.Current.Time.RealNow;
        Ask<SCPing>("gateway.connector.ping", new CSPing(), reply =>
        {
            TimeUtil.SyncServerMilliseconds(reply.ServerCurTime, asked);
            succ();
        }, (_, _) => error?.Invoke());
    }

    /// <summary>
    /// Nobody learns whether saving worked, and nothing here keeps the data for another attempt.
    /// </summary>
    public void SaveUserData(ClientSave data) => Ask<SCUserClientSave>("user.client.save", new CSUserClientSave { Save = data }, null);

    /// <summary>
    /// Null means that the server answered without a save. If the request fails, succ isn't called
    /// at all, so don't let anything wait for it without a limit.
    /// </summary>
    public void LoadUserData(Action<ClientSave?>? succ) =>
        Ask<SCUserClientLoad>("user.client.load", new CSUserClientLoad(), reply => succ?.Invoke(reply.Save));

    /// <summary>
    /// The answer changes nothing here; isLogin stays set until the connection ends or TearDown
    /// runs.
    /// </summary>
    public void Logout(Action<string, string>? error) => Ask<SCLogin>("login.user.logout", new CSLogout(), null, error);

    /// <summary>
    /// Sets one of the three conditions of ConnectOk. OnNetworkStateChanged sets the same flag on
    /// connecting, and a failed request leaves it as it is.
    /// </summary>
    public void SendConnector(string account) => Ask<SCConnector>("gateway.connector.new", new CSConnector { Account = account }, _ =>
    {
        serverConnected = true;
        debugInfo += "connector,";
    });
}
