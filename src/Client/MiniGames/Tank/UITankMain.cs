using DefProto;
using Phase = DefProto.TankBattle.Types.Phase;

namespace Client;

/// <summary>The main screen of the tank battle, with the players' lives, the enemies still to come, a joystick and a fire button.</summary>
public sealed class UITankMain : UITopWindow
{
    private const string EnemyIcon = SubGameTankBattle.Folder + "Textures/Monster";

    /// <summary>Seconds between two shots while the player holds the fire button.</summary>
    private const double FireInterval = 0.2;

    public SceneObject wattingNext;
    public Image? _TankResidueImage;
    public UITankMainPlayer[] _PlayerArray;
    public SceneObject waittingOtherJoinObj;
    public SceneObject watchingObj;

    /// <summary>Shown when the player has lost their last tank, and their teammate plays on alone.</summary>
    public SceneObject? outObj;
    public UIVirtualButton fireBtn;
    public UITankVirtualJoystick joystick;
    public SceneObject? _BgObj;

    /// <summary>The panel beside the field. It shows the enemies still to come, or the progress of both pairs in a ranked match.</summary>
    public SceneObject? enemyPanel;
    public SceneObject? _PlayerObj;
    public SceneObject? _tankResidueObj;
    public SceneObject? _matchObj;
    public Slider? _selfProgressSlider;
    public Text? _selfProgressTxt;
    public Slider? _enemyProgressSlider;
    public Text? _enemyProgressTxt;

    private readonly List<Image> _TankResidueList = [];
    private bool _isFireBtnHold;
    private double _lastFireTime;
    private float _outTime;

    private static SubGameTankBattle? Game =>
        SubGameManager.CheckNull() ? null : SubGameManager.Instance.GetCurrentSubGame<SubGameTankBattle>();

    private static bool IsOut =>
        Game is { IsGaming: true, IsSpector: false, SelfTank: { IsAlive: false } } game
            && game.GetPlayerInfo(DataManager.Instance.uid) is { Lives: 0 };

    private static SubGamePlayerTank? SelfTank => Game?.SelfTank is { IsAlive: true } tank ? tank : null;

    public void WaittingJoin(bool isShown) => waittingOtherJoinObj.IsActive = isShown;

    public void Watching(bool isSpectator)
    {
        watchingObj.IsActive = isSpectator;
        fireBtn.Object.IsActive = joystick.Object.IsActive = !isSpectator;
    }

    public void WaittingNext(bool isShown) => wattingNext.IsActive = isShown;

    public void OnMoveInput(Vector2 movement) => SelfTank?.MoveVector = movement;

    /// <summary>Fires at once when the fire button is pressed, so that a short press isn't lost.</summary>
    public void OnFireStateChange(bool isHold)
    {
        _isFireBtnHold = isHold;
        if (!isHold) return;
        OnFireBtnClick();
        _lastFireTime = World.Time.RealNow;
    }

    public void OnFireBtnClick() => SelfTank?.Fire();

    public void SetPlayerObjState(bool isShown)
    {
        _PlayerObj?.IsActive = isShown;
        SetBgObjState(isShown);
    }

    public void SetBgObjState(bool isShown) => _BgObj?.IsActive = isShown;

    public void SetMatchProgressObjState(bool isShown)
    {
        _matchObj?.IsActive = isShown;
        _tankResidueObj?.IsActive = !isShown;
    }

    public void SetSelfProgress(float progress) => Show(progress, _selfProgressSlider, _selfProgressTxt);

    /// <summary>Shows the opponents' progress in a ranked match.</summary>
    /// <param name="progress">The progress from 0 to 1, or a negative number if it is unknown.</param>
    public void SetEnemyProgress(float progress)
    {
        if (progress >= 0) Show(progress, _enemyProgressSlider, _enemyProgressTxt);
    }

    public void OnTankBattleInfoPush(SCTankBattleInfoPush? data)
    {
        if (data is null)
        {
            SetPlayerObjState(false);
            return;
        }
        SetPlayerObjState(data.Phase != Phase.Init);
        ShowRemainingEnemies(data.LeftEnemyType.Count);
        // Hide players who left before this level began.
        for (var i = 0; i < _PlayerArray.Length; i++)
            _PlayerArray[i].Object.IsActive = data.Players.Values.Any(player => player.Number == i + 1);
        foreach (var player in data.Players.Values)
            if (player.Number is 1 or 2 && SubGameTankBattle.GetTankConfig(player.Number, player.TankLevel) is { } tank)
                _PlayerArray[player.Number - 1].SetData(tank.Icon ?? "", player.Lives);
    }

    protected override void OnStart()
    {
        wattingNext.IsActive = false;
        _TankResidueImage?.Object.IsActive = false;
        joystick.joystickOutputEvent += OnMoveInput;
        fireBtn.buttonStateOutputEvent += OnFireStateChange;
        OnTankBattleInfoPush(Game?.GameData);
        SetMatchProgressObjState(SubGameTankBattle.IsRanked);
        if (SubGameTankBattle.IsRanked)
        {
            EventDispatcher.Instance.AddListener<SCRoomQualifyingGamePush>(EventType.SubGameQualifyingGamePush, SubGameQualifyingGamePush);
            SubGameQualifyingGamePush(FormTeamDataManager.Instance.QualifyingGameData);
        }
        EventDispatcher.Instance.AddListener<SCTankBattleInfoPush>(EventType.TankBattleInfoPush, OnTankBattleInfoPush);
    }

    protected override void OnFrame()
    {
        // Wait before telling the player that they are out, because their last tank may be about to appear.
        _outTime = IsOut ? _outTime + World.Time.Delta : 0;
        outObj?.IsActive = _outTime > 1.5f;
        if (!_isFireBtnHold || World.Time.RealNow - _lastFireTime <= FireInterval) return;
        SelfTank?.Fire();
        _lastFireTime = World.Time.RealNow;
    }

    private static void Show(float progress, Slider? slider, Text? text)
    {
        slider?.Value = progress;
        text?.Value = $"{progress * 100:G7}%";
    }

    private void ShowRemainingEnemies(int enemyCount)
    {
        enemyPanel?.IsActive = enemyCount > 0 || SubGameTankBattle.IsRanked;
        if (_TankResidueImage is not { } template) return;
        while (_TankResidueList.Count < enemyCount) _TankResidueList.Add(template.Object.CopyTo(template.Object.Parent).Get<Image>()!);
        foreach (var (index, icon) in _TankResidueList.Index())
        {
            icon.Object.IsActive = index < enemyCount;
            if (index < enemyCount) icon.Sprite = ResourceManager.Instance.LoadSprite(EnemyIcon);
        }
    }

    private void SubGameQualifyingGamePush(SCRoomQualifyingGamePush? push)
    {
        if (Game is null || push is null) return;
        var own = HostAppInfo.Instance.HouseId;
        SetSelfProgress((float)(push.Houses.GetValueOrDefault(own)?.Progress ?? 0));
        SetEnemyProgress((float)(push.Houses.FirstOrDefault(house => house.Key != own).Value?.Progress ?? 0));
    }
}
