/*
 * Moves the player between scenes in steps: SwitchScene asks the server to leave the old scene,
 * LoadScene clears it and loads the next, and JoinScene enters it on the server and creates the
 * characters. EnterScene starts at the loading step. The steps wait for callbacks, so each
 * compares its own SceneChange with the sceneChange field and gives up if another change has
 * replaced it. Between changes, the join, exit and update messages keep netPlayerMap in line with
 * the server.
 */
namespace Client;

/// <summary>Takes the player to other scenes, and keeps track of everyone in the current one.</summary>
public sealed partial class GameManager
{
    /// <summary>
    /// The local player isn't added here, so use GetPlayer to find anyone by uid. OtherPlayers
    /// returns this same dictionary, and changes made through it bypass playerCount.
    /// </summary>
    private readonly Dictionary<long, OtherPlayer> netPlayerMap = [];

    /// <summary>The change to another scene that is under way, or null.</summary>
    private SceneChange? sceneChange;

    /// <summary>
    /// Null from the moment the old scene is cleared until JoinScene creates the new character.
    /// </summary>
    [NotASetting]
    public SelfPlayer? selfPlayer { get; private set; }

    /// <summary>
    /// Survives scene changes: ClearSceneContent removes only its scene items, and
    /// InitSceneEnvironment loads a new screen if this one is gone.
    /// </summary>
    [NotASetting]
    public MainUI? mainUI { get; private set; }

    /// <summary>All other players and residents in the scene, keyed by their uid.</summary>
    public Dictionary<long, OtherPlayer> OtherPlayers => netPlayerMap;

    /// <summary>The parent object of all characters.</summary>
    [NotASetting]
    public SceneObject? CharacterParent { get; private set; }

    /// <summary>
    /// Looked up only in the park scene, and null in the others.
    /// </summary>
    [NotASetting]
    public SceneObject? PetParent { get; private set; }

    /// <summary>
    /// Counts the others in the scene without the local player. InitSceneEnvironment sets it to 0
    /// before anyone joins.
    /// </summary>
    [NotASetting]
    public int playerCount { get; private set; }

    /// <summary>Counts the messages about new players, for error reports.</summary>
    [NotASetting]
    public int debugPlayerJoinIndex { get; private set; }

    /// <summary>Whether the player is on the way to another scene. Messages about the old scene are ignored in the meantime.</summary>
    public bool IsChangingScene => sceneChange is not null;

    /// <summary>
    /// Sends no exit request for the old scene, unlike SwitchScene.
    /// </summary>
    public void EnterScene(SceneType newSceneType, long newServerSceneId, Action? actionDone) =>
        LoadScene(BeginSceneChange(newSceneType, newServerSceneId, actionDone));

    public void SwitchScene(SceneType newSceneType, long newServerSceneId, Action? actionDone)
    {
        // Ignore further scene changes when the player is on the way back to the start screen.
        if (World.FindFirst<StartSceneLoader>() is not null) return;
        if (sceneChange is { } current && current.To == newSceneType && current.SceneUid == newServerSceneId)
        {
            // A repeated request for the same destination joins the change under way, so the scene
            // loads once and both callbacks run on arrival.
            current.OnArrived += actionDone;
            return;
        }
        // Null if no change was under way. Restoring it after a refusal also drops actionDone,
        // which was added only to the new change.
        var previous = sceneChange;
        var next = BeginSceneChange(newSceneType, newServerSceneId, actionDone);
        GameService.Instance.ExitScene(_ => LoadScene(next), (_, _) =>
        {
            // The server didn't let the player leave the old scene, so stop ignoring its messages.
            if (sceneChange == next) sceneChange = previous;
        });
    }

    /// <summary>Creates the local player's character, or replaces it at the same position.</summary>
    public void CreateSelfPlayer(RoleData role, DefProto.Player? playerData)
    {
        var data = DataManager.Instance;
        // JoinScene passes null if the server's list lacks the local player. The record is then
        // built from the values in DataManager.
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
            // Overrides the transform in the caller's record, and must be read before the old
            // character is destroyed. Only the turn around the Y axis is kept.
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
        // A replacement, such as after a change of avatar, leaves the camera where it is.
        if (before is null) CameraController.Instance?.AlignWithPlayer(selfPlayer);
    }

    public void ClearScene()
    {
        // Callbacks of a change still under way no longer match this field, so they stop instead
        // of filling the cleared scene.
        sceneChange = null;
        ClearSceneContent();
    }

    /// <summary>Starts a change to another scene. It replaces a change that is already under way.</summary>
    private SceneChange BeginSceneChange(SceneType to, long sceneUid, Action? onArrived) =>
        sceneChange = new SceneChange(
            to, sceneUid, sceneChange?.From ?? SceneMan.Instance.GetCurrentSceneType(), sceneChange?.OnArrived + onArrived);

    private void LoadScene(SceneChange change)
    {
        if (change != sceneChange) return;
        // Listeners run before the clearing, while the old characters still exist. They receive
        // the destination, whereas EnterScene listeners receive the origin.
        EventDispatcher.Instance.DispatchEvent(EventType.ExitScene, change.To);
        ClearSceneContent();
        SceneMan.Instance.ChangeNextScene(SceneMan.SceneTypeToName(change.To), finished: () =>
        {
            if (change != sceneChange) return;
            // Must come before JoinScene, because it finds the parent object for the new
            // characters and resets playerCount.
            InitSceneEnvironment();
            JoinScene(change);
        });
    }

    /// <summary>
    /// Leaves sceneChange alone, because LoadScene calls this in the middle of a change.
    /// </summary>
    private void ClearSceneContent()
    {
        tasks.Clear();
        questions.RemoveAll(question => !question.IsNews);
        UpdateHiddenControls();
        StopMusic();
        mainUI?.ClearSceneItems();
        foreach (var player in netPlayerMap.Values) Util.DestroySceneObject(player);
        netPlayerMap.Clear();
        interactiveTreeMap.Clear();
        containerMap.Clear();
        Util.DestroySceneObject(selfPlayer);
        // Without this, CreateSelfPlayer would take the character for one to replace, and carry
        // its old position into the next scene.
        selfPlayer = null;
    }

    public void OnSCPlayerJoin(IEnumerable<DefProto.Player>? players)
    {
        // Counts messages rather than players, so an empty or null list counts too.
        debugPlayerJoinIndex++;
        var joined = new List<Player>();
        foreach (var record in players ?? [])
        {
            if (record.Uid == DataManager.Instance.uid) continue;
            if (netPlayerMap.TryGetValue(record.Uid, out var known))
            {
                // The known character stays, and the second record isn't applied. Adding it again
                // would throw, because the uid is already a key.
                ReportDuplicatePlayer(record, known);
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
        // Listeners get characters that aren't destroyed yet, but GetPlayer no longer finds them.
        EventDispatcher.Instance.DispatchEvent(EventType.PlayerExitScene, left);
        foreach (var player in left) Util.DestroySceneObject(player);
    }

    public void OnScenePlayerUpdate(IEnumerable<DefProto.SyncPlayer> players)
    {
        var data = DataManager.Instance;
        foreach (var record in players)
        {
            // Someone unknown is skipped. The local player's totals below are updated even if
            // their character doesn't exist yet.
            GetPlayer(record.Uid)?.UpdateData(record);
            if (record.Uid != data.uid) continue;
            if (debugSelf.IsAlive()) debugSelf.UpdateData(record);
            // Item and State may be missing from a record, and the stored values then stay as they
            // are.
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
        // Sent even if the avatar is the same, so listeners also learn of a new name.
        EventDispatcher.Instance.DispatchEvent(
            EventType.AvatarChanged, new RoleData { uid = uid, avatar = avatar, nick_name = player.playerData.nick_name });
    }

    /// <summary>Returns a player or resident in the scene, or null if there is none with this uid. The local player is included.</summary>
    public Player? GetPlayer(long uid) => uid == DataManager.Instance.uid ? selfPlayer : netPlayerMap.GetValueOrDefault(uid);

    /// <summary>
    /// Keeps the order and length of the uids, with null for those not here: if 9 is absent, [5, 9]
    /// gives player 5 and null.
    /// </summary>
    public List<Player?> GetPlayers(IEnumerable<long> uids) => [.. uids.Select(GetPlayer)];

    public void ClearAllPlayerAppleAndWorm()
    {
        // The local player's totals are kept both here and in their playerData, so both have to be
        // reset.
        DataManager.Instance.appleNum = DataManager.Instance.bugNum = 0;
        if (selfPlayer is { } self) self.playerData.appleNum = self.playerData.bugNum = 0;
        foreach (var player in netPlayerMap.Values) player.playerData.appleNum = player.playerData.bugNum = 0;
    }

    public void SelfGetHomeImmediately() => selfPlayer?.FixedMove();

    public void SelfGoHome() => selfPlayer?.LeadTo(Vector3.Zero);

    private static void ReportDuplicatePlayer(DefProto.Player newPlayer, OtherPlayer knownPlayer) => TrackPointManager.ReportInfoMsg(
        "multijoin",
        knownPlayer.IsAlive()
            ? $"player: {newPlayer.Uid}, firstTime={knownPlayer.initTime}, firstIndex:{knownPlayer.initJoinIndex}, "
                + $"curIndex:{Instance.debugPlayerJoinIndex}, curTime={TimeUtil.GetServerTimeStampToMilliseconds_FromCache()}, "
                + $"info={GameService.Instance.debugInfo}"
            : $"player: {newPlayer.Uid}, player null");

    private void JoinScene(SceneChange change)
    {
        GameService.Instance.JoinScene(change.SceneUid, SceneMan.SceneTypeToServiceSceneType(change.To) ?? "", (players, sceneObjects) =>
        {
            if (change != sceneChange) return;
            // Cleared before the characters are created, so that messages count again and
            // OnArrived can start another change, as FollowToContest does.
            sceneChange = null;
            var data = DataManager.Instance;
            if (change.To is not (SceneType.MainScene or SceneType.StageScene)) data.LeaveContest();
            SceneMan.Instance.GetCurrentSceneController()?.InitSceneObjects(sceneObjects);
            var self = players.FirstOrDefault(player => player.Uid == data.uid);
            // Without a record, the totals in DataManager stay, and CreateSelfPlayer uses them.
            if (self is not null) (data.appleNum, data.bugNum) = (self.Item?.AppleNum ?? 0, self.Item?.BugNum ?? 0);
            CreateSelfPlayer(data.roleData!, self);
            // The others must be in place before the search for a free position below.
            OnSCPlayerJoin(players.Where(player => player != self));
            // Move the player if someone else is now standing at their previous position.
            var (place, free) = (selfPlayer!.Transform.Position, selfPlayer.FindStandingPlace(selfPlayer.Transform.Position));
            if (free != place) selfPlayer.ForceSetPosition(free);
            ShowWelcomeWindows();
            TrackPointManager.TrackPoint(TrackPointManager.EVENT_ENTER_SCENE, ("scene_name", SceneMan.SceneTypeToName(change.To)));
            // If a trip from A to B was replaced by one to C before arrival, From is still A.
            EventDispatcher.Instance.DispatchEvent(EventType.EnterScene, change.From);
            StartMusic();
            // Runs last, when the characters, windows and music of the new scene have been set up.
            change.OnArrived?.Invoke();
        }, (code, message) =>
        {
            // Show this error only if the player is still waiting for the scene. A lost connection has its own message.
            if (change != sceneChange || !GameService.Instance.ConnectOk) return;
            LogUtil.LogError($"No way into {change.To}: {code} {message}");
            // There is no way back at this point, because LoadScene has already cleared the old
            // scene.
            NoticeAndQuit("进入场景失败，请退出重进。");
        });
    }

    /// <summary>Lets new players choose an avatar, and shows all others what is new.</summary>
    private void ShowWelcomeWindows()
    {
        if (ClientSettings.Current.HostApp.TakeStartupMessage() is { } loss) UIPushMsgBox.ShowMessage(loss);
        ParkConnection.OfferReturnToLastVisit();
        var role = DataManager.Instance.roleData!;
        if (!isNewPlayer)
        {
            // Save the avatar now, because older versions of the game didn't save it on this computer.
            if (!ParkConnection.IsVisitingFriend && ClientSettings.Current.HostApp.Look == 0) SaveAvatar(role.avatar);
            DataManager.Instance.TryShowRecommendUpdateView();
            UIParkNotice.ShowAfterOpeningPark();
            return;
        }
        if (SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkourScene && ParkourDataManager.Instance.IsFennikLogin())
        {
            // This path doesn't reset isNewPlayer, so a later arrival in another scene can still
            // ask for an avatar.
            UIParkourIntroduce.ShowParkourIntrocue(() => UIManager.Instance.OpenLevelWindow(UIDef.UIGuideRotate));
            return;
        }
        UIManager.Instance.OpenPopWindow(UIDef.UIChooseAvatar, args: new ChooseAvatarController.ArgsObject
        {
            canCancel = false,
            currentAvatar = role.avatar,
            onSelectedCallback = avatar =>
            {
                // Changes only once an avatar is chosen. Until then, the next arrival would ask
                // again.
                isNewPlayer = false;
                ChangeAvatar(avatar);
                UIManager.Instance.OpenPopWindow(UIDef.UINewUserNotice);
                SaveMustChooseAvatar(false);
            },
        });
    }
}
