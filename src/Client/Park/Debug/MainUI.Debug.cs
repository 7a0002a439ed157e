/*
 * Supplies the commands behind the developers' panel and the readings shown on it. ShowDebugPanel
 * loads the panel only for the Debug service type and gives it a list of labels and actions;
 * otherwise debugPanel stays null, and the code that uses it does nothing. Test characters go
 * through GameManager's join and exit handlers, and debugPlayerList keeps their uids between
 * adding and removing. The commands for lights, animation, quality and screenshots change shared
 * state directly, and the screenshot commands put the quality level back when they finish.
 */
namespace Client;

/// <summary>Debug commands on the main screen, for developers only.</summary>
public sealed partial class MainUI
{
    private const float DebugHintTime = 0.5f;
    /// <summary>
    /// Uids of test characters are this number plus debugCount, so the first one is 8000000001 if
    /// no debug text was shown before.
    /// </summary>
    private const long FirstNpc = 8_000_000_000;
    private const int BestQuality = 5;

    /// <summary>
    /// Characters added by addNewNpc, kept because the exit handler needs their uids.
    /// AddDebugPlayers doesn't fill this list itself; its caller must store the result.
    /// </summary>
    private readonly List<PlayerData> debugPlayerList = [];
    private DebugPanel? debugPanel;
    /// <summary>
    /// Shared by test characters and debug texts. Removing characters doesn't reset it, so later
    /// ones get new uids. After ten characters, the next text shows 11.
    /// </summary>
    private int debugCount;
    private bool playerComponentEnabled = true;

    public void OpenDebugMoveView()
    {
        UIManager.Instance.OpenPopWindow(UIDef.UIDebugMove);
        // This flips the panel's state instead of closing it, so a call while the buttons are
        // hidden would show them.
        debugPanel?.OnClickSwitch();
    }

    public void onClickAddNewNPC() => addNewNpc(10);

    /// <summary>Adds test characters around the player. Only this client shows them.</summary>
    public void addNewNpc(int count)
    {
        if (GameManager.Instance.selfPlayer is not { } self) return;
        // The position is passed as a function, so that each character gets its own random place
        // instead of all sharing one.
        debugPlayerList.AddRange(
            AddDebugPlayers(count, () => self.Transform.LocalPosition + new Vector3(GetRandomOffset(), 0, GetRandomOffset())));

        float GetRandomOffset()
        {
            // Moves the value away from zero by 1, so that nobody is placed on top of the player:
            // -0.5 becomes -1.5 and 0 becomes 1. Both axes end up between 1 and 3 units away, on
            // either side.
            var way = GetRandomBetween(-2, 2);
            return way + (way < 0 ? -1 : 1);
        }
    }

    public void onClickRemoveNPC()
    {
        // The handler gets this very list, so it must run before the list is cleared.
        GameManager.Instance.OnSCPlayerExit(debugPlayerList);
        debugPlayerList.Clear();
    }

    public void onClickSwitchLight()
    {
        // Inactive lights must be included, or lights that were switched off couldn't be found and
        // switched on again.
        var lights = World.Find("world")?.GetAllBelow<Sun>(inactiveToo: true) ?? [];
        // The first light decides for all of them, so lights in mixed states end up equal. With no
        // lights, this is false and the loop does nothing.
        var isOn = lights is [{ Object.IsActive: true }, ..];
        foreach (var light in lights) light.Object.IsActive = !isOn;
    }

    public void onClickSwitchAnim()
    {
        playerComponentEnabled = !playerComponentEnabled;
        foreach (var player in GameManager.Instance.OtherPlayers.Values) player.Enabled = playerComponentEnabled;
    }

    public void OnAddQuality() => ChangeGraphicsQuality("AddQualityLevel", 1);

    public void OnReduceQuality() => ChangeGraphicsQuality("ReduceQualityLevel", -1);

    public void OnSwitchLandscape() => World.Surface.IsPortrait = !World.Surface.IsPortrait;

    public void OnPopUpTest() =>
        UIManager.Instance.OpenPopWindow(
            UIDef.UICommonNotice, null, new CommonNoticeController.CommonNoticeArg { content = "测试", btnText = "OK" });

    public void OnPopUpTest2() => UIManager.Instance.ShowMsgBox("测试2", "OK2");

    public void OnDebugJoinVoiceRoom() =>
        VoiceRoomManager.Instance.JoinMainVoiceRoom("ob_001", VoiceRoomManager.VoiceRoomType.GuestRoom, null);

    public void OnDebugExitVoiceRoom() => VoiceRoomManager.Instance.ExitMainVoiceRoom(null);

    public void DebugStartLocalAsr() => AsrManager.Instance.DebugStartAsr();

    public void DebugStopLocalAsr() => AsrManager.Instance.DebugStopAsr();

    public void OnDebugResetPosition() => GameManager.Instance.selfPlayer?.ForceSetPosition(Vector3.Zero);

    public void DebugShowFlyText() => Util.ShowFlyText(CreateDebugText(), DebugHintTime);

    public void DebugToastText() => ToastTextQueue.ToastText(CreateDebugText(), 4, ToastTextQueue.TYPE.GIFT);

    public void DebugLoad() =>
        ShowInScene(ResourceManager.Instance.LoadSceneObject("Assets/Art_Demo/Characters/Prefabs/MechaGolem.prefab"));

    public void DebugBundleTest() => DebugShowBundleResource("avatar.bdl", "TestMechaGolem");

    /// <summary>Shows a model from an asset bundle by its name, without looking it up in the tables.</summary>
    public void DebugShowBundleResource(string path, string name)
    {
        // The dot after the name makes it match a whole file name: "TestMechaGolem" finds
        // "testmechagolem.prefab" but not "TestMechaGolem2.prefab".
        var asset = BundleManager.Instance.GetAssetBundle(path, true)?.Paths.FirstOrDefault(
            entry => Path.GetFileName(entry).StartsWith(name + ".", StringComparison.OrdinalIgnoreCase));
        if (asset is not null)
        {
            // Drops whatever follows the last ".prefab", so "a/golem.prefab.x" is loaded as
            // "a/golem.prefab".
            ShowInScene(
                ResourceManager.Instance.LoadSceneObject(
                    asset[..(asset.LastIndexOf(".prefab", StringComparison.OrdinalIgnoreCase) + ".prefab".Length)]));
        }
    }

    public void DebugLoadScene()
    {
        var scene = SceneMan.Instance.GetCurrentSceneType();
        // Switches back and forth between the stage and the main scene. In other scenes, the
        // command does nothing.
        if (scene is SceneType.StageScene or SceneType.MainScene)
            GameManager.Instance.SwitchScene(scene == SceneType.StageScene ? SceneType.MainScene : SceneType.StageScene, 0, null);
    }

    public void DebugCodeTest() => GameManager.Instance.selfPlayer?.SetGhostState(true);

    public void DebugCodeTest1() => GameManager.Instance.selfPlayer?.SetGhostState(false);

    /// <summary>Takes a screenshot at each quality level, all within one frame.</summary>
    public void DebugCaptureScreen2()
    {
        if (World.Visuals.MainCamera is not { } camera) return;
        var before = World.Visuals.Quality;
        // The best level is included, so this takes six pictures, pic2_0 to pic2_5.
        for (var level = 0; level <= BestQuality; level++)
        {
            World.Visuals.Quality = level;
            Util.CaptureScreenD(camera, (int)World.Surface.Width, (int)World.Surface.Height, "pic2_" + level.ToString());
        }
        World.Visuals.Quality = before;
    }

    /// <summary>Takes a screenshot at each quality level, one per frame, so that each level has time to take effect.</summary>
    public void DebugCaptureScreen()
    {
        var before = World.Visuals.Quality;
        CaptureLevel(0);

        void CaptureLevel(int level)
        {
            World.Visuals.Quality = level;
            // The picture is taken one frame after the level is set, and only then does the
            // callback start the next level. The quality therefore stays changed for several
            // frames and is restored after the last level.
            TimerScheduler.Instance.CallInNextFrame(() =>
            {
                // Without a camera, only this picture is skipped. The chain goes on, so the old
                // quality is still restored.
                if (World.Visuals.MainCamera is { } camera)
                    Util.CaptureScreenD(camera, (int)World.Surface.Width, (int)World.Surface.Height, $"pic1_{level}");
                if (level < BestQuality) CaptureLevel(level + 1);
                else World.Visuals.Quality = before;
            });
        }
    }

    public void DebugPickupWeapon(int type) =>
        SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.boatController.DebugPickupProp(type);

    public void TestPlayFlyEffect() => PlayFlyEffect(default, null);

    private static void ShowInScene(SceneObject? model)
    {
        model?.SetParent(World.Current.Find("character"));
        // Must follow SetParent, because the local transform is relative to the new parent.
        model?.Transform.ResetLocalTransform();
    }

    private void ShowDebugReadings(float framesPerSecond)
    {
        if (debugPanel is null) return;
        var data = DataManager.Instance;
        // The frame rate is rounded to two decimals, so 59.987 appears as 59.99.
        debugPanel.readings.Value = $"FPS:{framesPerSecond:.00} PlayerCount:{GameManager.Instance.playerCount}\n"
            + $"uid: {data.uid}\nhost: {ServerInfo.Instance.ServerHost}";
    }

    private List<PlayerData> AddDebugPlayers(int count, Func<Vector3> choosePosition)
    {
        var players = new List<DefProto.Player>();
        for (var i = 0; i < count; i++)
        {
            var at = choosePosition();
            // Initializers run from top to bottom, so Uid raises debugCount before NickName reads
            // it. Uid 8000000001 thus belongs to "Player1"; with NickName first, the numbers would
            // differ by one.
            players.Add(new DefProto.Player
            {
                Uid = FirstNpc + ++debugCount,
                NickName = $"Player{debugCount}",
                Avatar = Util.FixAvatarID(1 + World.Random.Next(4)),
                Transform = new DefProto.PlayerTransform { Position = at },
            });
        }
        GameManager.Instance.OnSCPlayerJoin(players);
        // Only the uid is filled in, so callers can't read names or positions from the result.
        return [.. players.Select(person => new PlayerData { uid = person.Uid })];
    }

    private string CreateDebugText() => $"debug show：{++debugCount}";

    private void ChangeGraphicsQuality(string label, int levelChange)
    {
        var before = World.Visuals.Quality;
        // At either end of the range the level stays put, and the text then shows the same number
        // twice, such as "5 -> 5".
        World.Visuals.Quality = Math.Clamp(before + levelChange, 0, BestQuality);
        Util.ShowFlyText($"{label}: {before} -> {World.Visuals.Quality}", DebugHintTime);
    }

    /// <summary>Shows the debug panel if the game was started with debug services.</summary>
    private void ShowDebugPanel()
    {
        if (PlatformCompatManager.Instance.GetServiceType() != GameServer.ServerType.Debug) return;
        debugPanel = ResourceManager.Instance.LoadSceneObject("Assets/GameRes/UI/Common/Prefabs/debug_panel.prefab")?.Get<DebugPanel>();
        if (debugPanel is null) return;
        debugPanel.Object.SetParent(Object);
        // After the fixed commands comes one pickup button for each boat prop in the table, each
        // passing its own prop's ID. If the table has no list, these buttons are left out.
        debugPanel.Show(
        [
            ("点击传送", OpenDebugMoveView), ("回到原点", OnDebugResetPosition), ("加十个人", onClickAddNewNPC), ("移除他们", onClickRemoveNPC),
            ("灯光", onClickSwitchLight),
            ("停住他人", onClickSwitchAnim), ("画质+", OnAddQuality), ("画质-", OnReduceQuality), ("横竖屏", OnSwitchLandscape), ("公告测试", OnPopUpTest),
            ("弹窗测试", OnPopUpTest2), ("进语音房", OnDebugJoinVoiceRoom), ("退语音房", OnDebugExitVoiceRoom), ("充值", OnClickRecharge),
            ("飘字", DebugShowFlyText),
            ("横幅", DebugToastText), ("载入模型", DebugLoad), ("资源包测试", DebugBundleTest), ("换场景", DebugLoadScene), ("变幽灵", DebugCodeTest),
            ("变回来", DebugCodeTest1), ("截图", DebugCaptureScreen2), ("逐帧截图", DebugCaptureScreen), ("飞星星", TestPlayFlyEffect),
            ("服务器看到的我", OnSwitchDebugSelf), ("我的惩罚变形", DebugChangeSelfDuelPunishState), ("他人惩罚变形", DebugChangeOtherDuelPunishState),
            ("测语音识别", DebugStartLocalAsr), ("停语音识别", DebugStopLocalAsr), ("活动状态", OnDebugSwitchActivityState),
            ("活动身份", OnDebugSwitchActivityCharacter), ("幽灵测试", DebugTestGhostEffect), ("光圈", DebugMakeLightCircle),
            .. (TableManager.Instance.GetBoat_PropsList() ?? []).Select(
                prop => ($"捡{prop.Name}", (Action)(() => DebugPickupWeapon(prop.ID)))),
        ]);
    }
}
