using DefProto;

namespace Client;

/// <summary>
/// The central class of the 3D world. It connects to the server, logs the player in, and manages scenes and the people in them.
/// </summary>
public sealed partial class GameManager : SingletonPersistent<GameManager>
{
    private bool inited;
    private bool destroyed;
    private double startTime;

    /// <summary>The player's group in an A/B test.</summary>
    public static string? ABGroupInfo
    {
        get => SingletonStatic<StaticVar>.Instance.ABGroupInfo;
        set => SingletonStatic<StaticVar>.Instance.ABGroupInfo = value;
    }

    public static bool IsGroupA => ABGroupInfo == "A";

    /// <summary>Whether the player still has to choose an avatar.</summary>
    [NotASetting]
    public bool isNewPlayer { get; private set; }

    [NotASetting]
    public bool NeedShowGuide { get; set; }

    /// <summary>The scene in which the host app wants the game to start, or <c>None</c> if it doesn't matter.</summary>
    public static SceneType InitSceneType =>
        SceneMan.SceneNameToType(TableManager.Instance.GetSceneInfoByID(HostAppInfo.Instance.initSceneType)?.Name) is var type
        && type is SceneType.MainScene or SceneType.ParkScene or SceneType.PetHomeScene ? type : SceneType.None;

    public static string InitSceneServiceType => SceneMan.SceneTypeToServiceSceneType(InitSceneType) ?? "";

    public void InitAndConnectServer()
    {
        if (inited) return;
        inited = true;
        destroyed = false;
        InitScreenInfo();
        DataManager.Instance.Init();
        WorldServices.Start();
        startTime = World.Time.RealNow;
        ConnectServer();
        StartRoutine(LoginAndCreate());
    }

    public void ConnectServer()
    {
        var service = GameService.Instance;
        if (!service.ConnectOk)
        {
            service.Setup();
            service.ConnectServer();
        }
        service.OnDisconnectedHandler += OnDisconnected;
    }

    /// <summary>Changes the player's avatar, on the server and in the scene.</summary>
    public void ChangeAvatar(int avatar) => ChangeRole("", avatar);

    /// <summary>Changes the player's name, in this park and all others.</summary>
    public void ChangeName(string name) => ChangeRole(name, 0, () =>
    {
        // Save the name that the player entered, because this park may have added a number to make it unique.
        HostAppInfo.Instance.nick_name = name;
        ClientSettings.Current.HostApp.SaveName(name);
    });

    /// <summary>Changes the player's sex, in this park and all others.</summary>
    public void ChangeSex(UserSex sex)
    {
        DataManager.Instance.Sex = sex;
        ClientSettings.Current.HostApp.SaveSex(sex);
        selfPlayer?.playerData.isMale = sex == UserSex.UsMale;
        ChangeRole("", 0);
    }

    /// <summary>Shows a message, and then ends the game or the visit to a friend's park.</summary>
    public void NoticeAndQuit(string content) =>
        ParkConnection.ShowReasonAndLeave(content, () => UIManager.Instance.ShowMsgBox(content, "确定", _ => Quit()));

    public void Quit()
    {
        if (HostAppInfo.Instance.CurrentStartupType == StartupType.GameRoom) App.QuitToGameEntry();
        else App.Quit();
    }

    protected override void OnStart()
    {
        PlatformCompatManager.Instance.Init();
        SceneMan.Instance.InitSceneController(World.Scenes.LoadedScene);
        if (SceneMan.Instance.GetCurrentSceneType() is not (SceneType.None or SceneType.StartScene)) InitSceneEnvironment();
        EventDispatcher.Instance.AddListener<bool>(EventType.FennikVoiceRoomStateChange, FennikVoiceRoomStateChange);
        World.Surface.Changed += InitScreenInfo;
        World.ComponentDestroyed += EndTask;
        if (HostAppInfo.Instance.CurrentStartupType == StartupType.Normal)
            PlatformCompatManager.Instance.SetOrientation(ScreenOrientation.LandscapeLeft, true);
    }

    /// <summary>
    /// Changes the player's name or avatar. The server's reply may be out of date, so only the changed value is taken from it.
    /// </summary>
    /// <param name="name">The new name, or an empty string to keep the current one.</param>
    /// <param name="avatar">The ID of the new avatar, or 0 to keep the current one.</param>
    /// <param name="onChanged">Runs only if the server accepts the change.</param>
    private void ChangeRole(string name, int avatar, Action? onChanged = null)
    {
        if (DataManager.Instance.roleData is not { } role) return;
        GameService.Instance.UpdateRole(role.uid, name, avatar, newRole =>
        {
            onChanged?.Invoke();
            var oldAvatar = role.avatar;
            if (name.Length == 0) newRole.nick_name = role.nick_name;
            if (avatar == 0) newRole.avatar = oldAvatar;
            DataManager.Instance.UpdateRoleData(newRole);
            selfPlayer?.SetName(newRole.nick_name);
            if (newRole.avatar != oldAvatar)
            {
                TrackPointManager.TrackPoint(TrackPointManager.EVENT_CHANGE_AVATR, ("avatar", newRole.avatar), ("old_avatar", oldAvatar));
                selfPlayer?.SetAvatar(newRole.avatar, false);
                SoundManager.Instance.Play("look");
            }
            if (avatar != 0) SaveAvatar(avatar);
            EventDispatcher.Instance.DispatchEvent(
                EventType.AvatarChanged,
                new RoleData { uid = DataManager.Instance.uid, avatar = newRole.avatar, nick_name = newRole.nick_name });
        });
    }

    private static void OnLoginError(string code, string msg)
    {
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_LOGIN_FAIL, ("code", code), ("msg", msg));
        Instance.NoticeAndQuit(GetLoginErrorText(code, msg));
    }

    /// <summary>Returns a text that tells the player why they can't log in.</summary>
    internal static string GetLoginErrorText(string code, string msg) => code switch
    {
        "OBE-004" => "版本过低，请更新版本后再进入。",
        "OEB-014" => msg,
        "OBE-507" => "乐园所在的磁盘满了，新来的玩家没地方存。清出一些空间，再进来吧。",
        _ => "登陆异常，请退出重进。",
    };

    private void InitScreenInfo() =>
        Global.CanvasScale = Math.Min(
            World.Surface.Width / Global.DEFAULT_SCREEN_WIDTH, World.Surface.Height / Global.DEFAULT_SCREEN_HEIGHT);

    private System.Collections.IEnumerator LoginAndCreate()
    {
        while (!GameService.Instance.ConnectOk) yield return null;
        Login();
    }

    private void Login()
    {
        var service = GameService.Instance;
        if (service.IsLogin)
        {
            service.RefreshUserInfo(OnLogin, (_, _) => NoticeAndQuit("异常，请退出重进。"));
            return;
        }
        var begin = TimeUtil.GetLocalTimeStampToMilliseconds();
        service.Login(CSLogin.Types.Type.Orbel, InitSceneServiceType, reply =>
        {
            OnLogin(reply);
            HeartBeatManager.Instance.StartHeartBeat(TimeUtil.GetLocalTimeStampToMilliseconds() - begin);
        }, OnLoginError);
    }

    private void OnLogin(SCLogin reply)
    {
        if (reply.User is null)
        {
            NoticeAndQuit("登陆错误，请退出重进。");
            return;
        }
        var data = DataManager.Instance;
        GameService.Instance.FetchRechargeInfo(HostAppInfo.Instance.biz, PlatformCompatManager.PlatformName, data.UpdateRecharge);
        RtcManager.Instance.rtcUserSign = reply.RtcSign;
        AsrManager.Instance.Init(
            reply.Asr?.SecretId ?? "", reply.Asr?.SecretKey ?? "", reply.Asr?.Token ?? "", reply.Asr?.ExpiredTime ?? 0);
        RechargeManager.Instance.Init();
        NetMessageSystem.Instance.Init();
        data.OnLoginSuccess(reply);
        ParkGuideController.Instance.Init();
        data.LoadLocalUserData(save =>
        {
            // A player who left the game before choosing an avatar is asked again.
            isNewPlayer |= save is { IsToChooseAvatar: true };
            ParkDataManager.Instance.PrepareParkGuide();
        });
        if (reply.GoodsList is { } goods) ParkDataManager.Instance.InitFacilityGoodsInfo(goods.Facilities);
        if (reply.LabGroup.Count > 0)
        {
            ABGroupInfo = reply.LabGroup.GetValueOrDefault(1);
            data.QualifyingRewardABC = reply.LabGroup.GetValueOrDefault((int)LabGroup.Types.Type.TqualifyingReward) ?? "";
        }
        if (reply.GoodsList is { } list) GiftManager.UpdateAllGifts(list.Gifts);
        AutoCreateAvatar(data.roleData);
        ImManager.Instance.Init();
    }

    /// <summary>
    /// Creates a character for a player who is new in this park. Players who have already chosen an avatar in another park keep it.
    /// </summary>
    private void AutoCreateAvatar(RoleData? roleData)
    {
        if (roleData is not null)
        {
            SelectNextScene();
            return;
        }
        var savedAvatar = ClientSettings.Current.HostApp.Look;
        isNewPlayer = !DataManager.Instance.IsAvatarAvailable(savedAvatar);
        Create(isNewPlayer ? Global.AvatarMinID : savedAvatar);

        void Create(int avatar) => GameService.Instance.CreateAvatar(avatar, HostAppInfo.Instance.nick_name, role =>
        {
            TrackPointManager.TrackPoint(TrackPointManager.EVENT_CREATE_ROLE, ("avatar", role.avatar));
            DataManager.Instance.UpdateRoleData(role);
            SaveMustChooseAvatar(isNewPlayer);
            SelectNextScene();
        }, (_, _) =>
        {
            // Use the default avatar, because a friend's older park may not know the chosen one.
            if (avatar != Global.AvatarMinID) Create(Global.AvatarMinID);
            else NoticeAndQuit("角色创建异常，请退出重进。");
        });
    }

    /// <summary>Saves the player's avatar for use in other parks, unless it had to be bought.</summary>
    private static void SaveAvatar(int avatar)
    {
        var host = ClientSettings.Current.HostApp;
        // Save the player's sex as well, even if they have never changed the default.
        if (host.Sex == UserSex.UsUnknown) host.SaveSex(DataManager.Instance.Sex);
        if (TableManager.Instance.GetAvatarByID(avatar) is { Price: 0 }) host.SaveAvatar(avatar);
    }

    private static void SaveMustChooseAvatar(bool mustChoose)
    {
        if (DataManager.Instance.LocalUserData is not { } save) return;
        save.IsToChooseAvatar = mustChoose;
        DataManager.Instance.SaveLocalUserData();
    }

    private void SelectNextScene()
    {
        var (host, data) = (HostAppInfo.Instance, DataManager.Instance);
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_ENTER, ("costtime", startTime), ("preloadtime", "0"), ("cpid", data.CpAccount), ("cpuid", data.CPId),
            ("is_new", isNewPlayer), ("source_id", host.sourceID), ("init_scene", host.initSceneType));
        var info = data.loginSceneInfo;
        var scene = SceneMan.ServiceSceneTypeToSceneType(info?.Scene?.SceneType);
        if (host.CurrentStartupType == StartupType.GameRoom && scene != SubGameManager.GetSubGameSceneType(SubGameManager.RealGameID))
        {
            App.QuitToGameEntry();
            return;
        }
        switch (scene)
        {
            case SceneType.MainScene or SceneType.StageScene or SceneType.ParkScene or SceneType.PetHomeScene
                or SceneType.EliminateScene or SceneType.EliminateScene2:
                EnterScene(scene, info!.Scene.Id, null);
                break;
            case SceneType.ParkourScene when info?.MatchEnter is { } match:
                if (info.Team is { } team) CommonTeamController.Instance.UpdateTeamInfo(team);
                if (info.Group is { } group) MatchGroupController.Instance.OnGroupInfoPush(group);
                MatchGroupController.Instance.IsOfflineRestore = true;
                ParkourDataManager.Instance.SetMatchLoginState(info.EnterGameType);
                if (ParkourDataManager.Instance.IsFennikLogin()) EnterScene(SceneType.ParkourScene, match.SceneId, null);
                ParkourDataManager.Instance.OnMatchEnterPush(match, true);
                break;
            default:
                EnterScene(SceneType.MainScene, 0, null);
                break;
        }
    }

    private void FennikVoiceRoomStateChange(bool joined)
    {
        if (joined && HostAppInfo.Instance.CurrentStartupType == StartupType.GameRoom && SubGameManager.RealGameType == SubGameType.Parkour)
            PlatformCompatManager.Instance.SetOrientation(ScreenOrientation.LandscapeLeft, false);
    }

    public sealed class StaticVar : IClearable
    {
        public string? ABGroupInfo = "Unknown";

        public bool HasCleared() => ABGroupInfo == "Unknown";

        public void Clear() => ABGroupInfo = "Unknown";
    }
}
