namespace Client;

/// <summary>Scenes and the people in them.</summary>
public sealed partial class GameManager
{
    private readonly Dictionary<long, OtherPlayer> netPlayerMap = [];

    /// <summary>The way that the player is on. There is one at most: a later one takes its place.</summary>
    private SceneChange? journey;

    [NotASetting]
    public SelfPlayer? selfPlayer { get; private set; }

    [NotASetting]
    public MainUI? mainUI { get; private set; }

    /// <summary>Everybody else in the scene.</summary>
    public Dictionary<long, OtherPlayer> OtherPlayers => netPlayerMap;

    /// <summary>Under this stand all characters.</summary>
    [NotASetting]
    public SceneObject? CharacterParent { get; private set; }

    [NotASetting]
    public SceneObject? PetParent { get; private set; }

    [NotASetting]
    public int playerCount { get; private set; }

    /// <summary>How often the server has told of new players.</summary>
    [NotASetting]
    public int debugPlayerJoinIndex { get; private set; }

    /// <summary>On the way to another scene: what the old one still tells concerns the player no more.</summary>
    public bool IsTravelling => journey is not null;

    public void EnterScene(SceneType newSceneType, long newServerSceneId, Action? actionDone) =>
        Enter(SetOut(newSceneType, newServerSceneId, actionDone));

    public void SwitchScene(SceneType newSceneType, long newServerSceneId, Action? actionDone)
    {
        // Who goes back to the start has left the world, whatever still calls them.
        if (World.FindFirst<StartSceneLoader>() is not null) return;
        if (journey is { } way && way.To == newSceneType && way.SceneUid == newServerSceneId)
        {
            way.Arrived += actionDone;
            return;
        }
        var before = journey;
        var next = SetOut(newSceneType, newServerSceneId, actionDone);
        GameService.Instance.ExitScene(_ => Enter(next), (_, _) =>
        {
            // Who can't leave stays, and must hear of what goes on there.
            if (journey == next) journey = before;
        });
    }

    /// <summary>Makes the own character, in the place of the one that stands there.</summary>
    public void CreateSelfPlayer(RoleData role, DefProto.Player? playerData)
    {
        var data = DataManager.Instance;
        playerData ??= new DefProto.Player
        {
            Uid = data.uid,
            NickName = role.nick_name,
            Avatar = role.avatar,
            Item = new DefProto.PlayerItem { BugNum = data.bugNum, AppleNum = data.appleNum },
            State = new DefProto.PlayerState { Emoji = data.emojiID, EmojiDeadLine = data.emojiFinishTime },
        };
        var before = selfPlayer;
        if (before is not null)
        {
            var place = before.Transform.LocalPosition;
            playerData.Transform = new DefProto.PlayerTransform
            {
                Position = place,
                Rotation = before.Transform.LocalAngles.Y,
            };
            before.Object.DestroyNow();
        }
        selfPlayer = (SelfPlayer)Player.createPlayerCharacter(true, false, role.avatar);
        selfPlayer.Object.SetParent(CharacterParent);
        selfPlayer.InitData(true, playerData);
        selfPlayer.needUploadStatus = true;
        if (before is null) CameraController.Instance?.AlignWithPlayer(selfPlayer);
    }

    public void ClearScene()
    {
        journey = null;
        ClearPeople();
    }

    /// <summary>Begins a way, in the place of one that the player is on.</summary>
    private SceneChange SetOut(SceneType to, long sceneUid, Action? arrived) =>
        journey = new SceneChange(to, sceneUid, journey?.From ?? SceneMan.Instance.GetCurrentSceneType(), journey?.Arrived + arrived);

    private void Enter(SceneChange way)
    {
        if (way != journey) return;
        EventDispatcher.Instance.DispatchEvent(EventType.ExitScene, way.To);
        ClearPeople();
        SceneMan.Instance.ChangeNextScene(SceneMan.SceneTypeToName(way.To), finished: () =>
        {
            if (way != journey) return;
            InitSceneEnvironment();
            JoinScene(way);
        });
    }

    private void ClearPeople()
    {
        tasks.Clear();
        questions.RemoveAll(question => !question.IsNews);
        ShowControls();
        EndMusic();
        mainUI?.ClearSceneItems();
        foreach (var player in netPlayerMap.Values) Util.DestroySceneObject(player);
        netPlayerMap.Clear();
        interactiveTreeMap.Clear();
        containerMap.Clear();
        Util.DestroySceneObject(selfPlayer);
        selfPlayer = null;
    }

    public void OnSCPlayerJoin(IEnumerable<DefProto.Player>? players)
    {
        debugPlayerJoinIndex++;
        var joined = new List<Player>();
        foreach (var record in players ?? [])
        {
            if (record.Uid == DataManager.Instance.uid) continue;
            if (netPlayerMap.TryGetValue(record.Uid, out var known))
            {
                ReportSecondJoin(record, known);
                continue;
            }
            var player = (OtherPlayer)Player.createPlayerCharacter(false, false, record.Avatar);
            player.Object.SetParent(CharacterParent, keepPlace: true);
            player.InitData(true, record);
            playerCount++;
            netPlayerMap.Add(record.Uid, player);
            joined.Add(player);
        }
        if (joined.Count > 0) EventDispatcher.Instance.DispatchEvent(EventType.PlayerJoinScene, joined);
    }

    public void OnSCPlayerExit(IEnumerable<PlayerData>? players)
    {
        var left = new List<Player>();
        foreach (var record in players ?? [])
        {
            if (record.uid == DataManager.Instance.uid || !netPlayerMap.Remove(record.uid, out var player)) continue;
            left.Add(player);
            playerCount--;
        }
        if (left.Count == 0) return;
        EventDispatcher.Instance.DispatchEvent(EventType.PlayerExitScene, left);
        foreach (var player in left) Util.DestroySceneObject(player);
    }

    public void OnScenePlayerUpdate(IEnumerable<DefProto.SyncPlayer> players)
    {
        var data = DataManager.Instance;
        foreach (var record in players)
        {
            GetPlayer(record.Uid)?.UpdateData(record);
            if (record.Uid != data.uid) continue;
            if (debugSelf.IsAlive()) debugSelf.UpdateData(record);
            if (record.Item is { } item) (data.appleNum, data.bugNum) = (item.AppleNum, item.BugNum);
            if (record.State is { } state) (data.emojiID, data.emojiFinishTime) = (state.Emoji, state.EmojiDeadLine);
        }
    }

    public void OnOtherAvatarChanged(long uid, int avatar, string name, bool isMale)
    {
        if (!netPlayerMap.TryGetValue(uid, out var player)) return;
        player.SetName(name);
        player.playerData.isMale = isMale;
        if (avatar != player.playerData.avatar)
        {
            player.SetAvatar(avatar, false);
            SoundManager.Instance.Play("look", range: 15, position: player.Transform.Position);
        }
        EventDispatcher.Instance.DispatchEvent(
            EventType.AvatarChanged, new RoleData { uid = uid, avatar = avatar, nick_name = player.playerData.nick_name });
    }

    /// <summary>A player of the scene, the own one too, or none.</summary>
    public Player? GetPlayer(long uid) => uid == DataManager.Instance.uid ? selfPlayer : netPlayerMap.GetValueOrDefault(uid);

    public List<Player?> GetPlayers(IEnumerable<long> uids) => [.. uids.Select(GetPlayer)];

    public void ClearAllPlayerAppleAndWorm()
    {
        DataManager.Instance.appleNum = DataManager.Instance.bugNum = 0;
        if (selfPlayer is { } self) self.playerData.appleNum = self.playerData.bugNum = 0;
        foreach (var player in netPlayerMap.Values) player.playerData.appleNum = player.playerData.bugNum = 0;
    }

    public void SelfGetHomeImmediately() => selfPlayer?.FixedMove();

    public void SelfGoHome() => selfPlayer?.BeLedTo(Vector3.Zero);

    private static void ReportSecondJoin(DefProto.Player record, OtherPlayer known) => TrackPointManager.ReportInfoMsg(
        "multijoin",
        known.IsAlive()
            ? $"player: {record.Uid}, firstTime={known.initTime}, firstIndex:{known.initJoinIndex}, "
                + $"curIndex:{Instance.debugPlayerJoinIndex}, curTime={TimeUtil.GetServerTimeStampToMilliseconds_FromCache()}, "
                + $"info={GameService.Instance.debugInfo}"
            : $"player: {record.Uid}, player null");

    private void JoinScene(SceneChange way)
    {
        GameService.Instance.JoinScene(way.SceneUid, SceneMan.SceneTypeToServiceSceneType(way.To) ?? "", (players, sceneObjects) =>
        {
            if (way != journey) return;
            journey = null;
            var data = DataManager.Instance;
            if (way.To is not (SceneType.MainScene or SceneType.StageScene)) data.LeaveContest();
            SceneMan.Instance.GetCurrentSceneController()?.InitSceneObjects(sceneObjects);
            var self = players.FirstOrDefault(player => player.Uid == data.uid);
            if (self is not null) (data.appleNum, data.bugNum) = (self.Item?.AppleNum ?? 0, self.Item?.BugNum ?? 0);
            CreateSelfPlayer(data.roleData!, self);
            OnSCPlayerJoin(players.Where(player => player != self));
            // Where the player was before, somebody else may stand by now.
            var (place, free) = (selfPlayer!.Transform.Position, selfPlayer.FindStandingPlace(selfPlayer.Transform.Position));
            if (free != place) selfPlayer.ForceSetPosition(free);
            WelcomePlayer();
            TrackPointManager.TrackPoint(TrackPointManager.EVENT_ENTER_SCENE, ("scene_name", SceneMan.SceneTypeToName(way.To)));
            EventDispatcher.Instance.DispatchEvent(EventType.EnterScene, way.From);
            BeginMusic();
            way.Arrived?.Invoke();
        }, (code, message) =>
        {
            // A line that is lost has words of its own, and whoever quits needs none.
            if (way != journey || !GameService.Instance.ConnectOk) return;
            LogUtil.LogError($"No way into {way.To}: {code} {message}");
            NoticeAndQuit("进入场景失败，请退出重进。");
        });
    }

    /// <summary>Lets new players choose who they are; the others hear of a newer game.</summary>
    private void WelcomePlayer()
    {
        if (ClientSettings.Current.HostApp.TakeLoss() is { } loss) UIPushMsgBox.Tell(loss);
        ParkConnection.OfferWayBack();
        var role = DataManager.Instance.roleData!;
        if (!isNewPlayer)
        {
            // Who has played before looks were kept has one in their own park.
            if (!ParkConnection.IsVisit && ClientSettings.Current.HostApp.Look == 0) KeepLook(role.avatar);
            DataManager.Instance.TryShowRecommendUpdateView();
            UIParkNotice.ShowToHost();
            return;
        }
        if (SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkourScene && ParkourDataManager.Instance.IsFennikLogin())
        {
            UIParkourIntroduce.ShowParkourIntrocue(() => UIManager.Instance.OpenLevelWindow(UIDef.UIGuideRotate));
            return;
        }
        UIManager.Instance.OpenPopWindow(UIDef.UIChooseAvatar, args: new ChooseAvatarController.ArgsObject
        {
            canCancel = false,
            currentAvatar = role.avatar,
            onSelectedCallback = avatar =>
            {
                isNewPlayer = false;
                ChangeAvatar(avatar);
                UIManager.Instance.OpenPopWindow(UIDef.UINewUserNotice);
                KeepToChoose(false);
            },
        });
    }
}
