using System.Reflection;

namespace Client;

/// <summary>
/// A mini-game while it is played. The frame makes it when the player stands in the game's scene, starts it, runs it every
/// frame, and clears it when the player leaves.
/// </summary>
public abstract class SubGameBase
{
    private SubGameDebugPanel? debugPanel;

    protected SubGameBase() => GameType = GetType().GetCustomAttribute<MiniGameAttribute>()?.Game ?? SubGameType.None;

    public string GameName => GameType.ToString();

    public int GameId => (int)GameType;

    public SubGameType GameType { get; }

    /// <summary>The presents that are given during the game; none in a game that has no presents.</summary>
    public SubGameGifts? Gifts { get; private set; }

    /// <summary>After the round the player may give a friend something for it: that will be offered beside the result.</summary>
    public virtual bool HasGiftOffer => false;

    /// <summary>The game goes on with what the player does now.</summary>
    public virtual bool AwaitsPlayer => false;

    /// <summary>What lies before the scene as long as the game runs.</summary>
    protected SceneObject? Screen { get; private set; }

    /// <summary>The template of that; none for a game whose scene brings it.</summary>
    protected virtual string? ScreenPath => null;

    /// <summary>The template of the stage on which presents are seen; none where they play in the scene itself.</summary>
    protected virtual string? GiftStage => null;

    protected virtual bool HasGifts => GiftStage is not null;

    internal void Begin(IList<DefProto.Player> players)
    {
        if (HasGifts) Gifts = new SubGameGifts(GiftStage, OnGift, NameOf);
        if (ScreenPath is { } path && ResourceManager.Instance.LoadSceneObject(path) is { } screen)
        {
            Screen = screen;
            UIManager.Instance.OpenLevelWindow(screen);
        }
        Init(players);
        PlatformCompatManager.Instance.gameRoomManager.ShowAppView(false);
    }

    internal void Step(float deltaTime)
    {
        Gifts?.Update();
        Update(deltaTime);
    }

    internal void End()
    {
        Clear();
        Gifts?.Clear();
        EventDispatcher.Forget(this);
        if (Screen is { IsAlive: true } screen) screen.Destroy();
        if (!PlatformCompatManager.CheckNull()) PlatformCompatManager.Instance.gameRoomManager.ShowAppView(true);
    }

    /// <summary>Listens to what the server tells; the game's screen is there.</summary>
    public virtual void Init() { }

    /// <param name="players">Who is in the scene already, the player too.</param>
    public virtual void Init(IList<DefProto.Player> players) => Init();

    /// <summary>Puts away what neither the scene nor the screen take with them.</summary>
    public virtual void Clear() { }

    public virtual void Update(float deltaTime) { }

    /// <summary>The player wants to go. A game may ask them in its own words.</summary>
    /// <returns>False when it doesn't.</returns>
    public virtual bool AskToLeave() => false;

    /// <summary>Shows buttons for those who build the game. Players never see them.</summary>
    public void InitDebugPanel()
    {
        if (ResourceManager.Instance.LoadSceneObject("Assets/GameRes/NewUI/CommonPop/Prefabs/subgame_debug_panel.prefab") is not { } panel)
            return;
        UIManager.Instance.OpenTopWindow(panel);
        debugPanel = panel.Get<SubGameDebugPanel>();
        OnInitDebugPanel();
    }

    public void RegisterDebugAction(string content, Action action) => debugPanel?.AddButton(content, action);

    /// <summary>Does something after so many milliseconds, unless the player has left the game by then.</summary>
    protected void After(int milliseconds, Action action) => TimerScheduler.Instance.DelayCall(milliseconds, () =>
    {
        if (!SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame() == this) action();
    });

    /// <summary>A present begins to play, or has ended.</summary>
    protected virtual void OnGift(GiftManager.GiftInfo gift, bool show) { }

    /// <summary>What presents call somebody.</summary>
    protected virtual string NameOf(long uid) => FormTeamDataManager.Instance.GetPlayerDataByUid(uid)?.User?.Nickname ?? "";

    /// <summary>Adds the game's buttons to those that all have.</summary>
    protected virtual void OnInitDebugPanel()
    {
        RegisterDebugAction(
            "充值", () => UIManager.Instance.OpenPopWindow(UIDef.UIRecharge, args: new RechargeController.Arg { source = "debug_panel" }));
        RegisterDebugAction("回到组队界面", () => App.QuitToGameEntry());
    }
}
