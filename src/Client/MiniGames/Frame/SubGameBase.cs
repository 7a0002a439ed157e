using System.Reflection;

namespace Client;

/// <summary>Base class of mini-games. An instance is created each time the player enters a game.</summary>
public abstract class SubGameBase
{
    private SubGameDebugPanel? debugPanel;

    protected SubGameBase() => GameType = GetType().GetCustomAttribute<MiniGameAttribute>()?.Game ?? SubGameType.None;

    public string GameName => GameType.ToString();

    public int GameId => (int)GameType;

    public SubGameType GameType { get; }

    /// <summary>Shows the gifts that players give each other, or null if the game has no gifts.</summary>
    public SubGameGifts? Gifts { get; private set; }

    /// <summary>Whether the player can give someone a gift after the round. The gift is then offered beside the result.</summary>
    public virtual bool HasGiftOffer => false;

    /// <summary>Whether the game is waiting for the player's move.</summary>
    public virtual bool AwaitsPlayer => false;

    /// <summary>The game's user interface, or null if the scene already contains it.</summary>
    protected SceneObject? Screen { get; private set; }

    /// <summary>Path of the template for the game's user interface, or null if the scene already contains it.</summary>
    protected virtual string? ScreenPath => null;

    /// <summary>Path of the template for the stage on which gifts are shown, or null if they appear in the scene itself.</summary>
    protected virtual string? GiftStage => null;

    protected virtual bool HasGifts => GiftStage is not null;

    internal void Begin(IList<DefProto.Player> players)
    {
        if (HasGifts) Gifts = new SubGameGifts(GiftStage, OnGift, GetNameForGifts);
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
        Gifts?.UpdateShownGifts();
        Update(deltaTime);
    }

    internal void End()
    {
        Clear();
        Gifts?.Clear();
        EventDispatcher.RemoveListenersOf(this);
        if (Screen is { IsAlive: true } screen) screen.Destroy();
        if (!PlatformCompatManager.CheckNull()) PlatformCompatManager.Instance.gameRoomManager.ShowAppView(true);
    }

    /// <summary>Subscribes to the server's messages. The game's user interface already exists at this point.</summary>
    public virtual void Init() { }

    /// <param name="players">The players who are already in the scene, including this client's player.</param>
    public virtual void Init(IList<DefProto.Player> players) => Init();

    /// <summary>Removes what doesn't disappear together with the game's scene and user interface.</summary>
    public virtual void Clear() { }

    public virtual void Update(float deltaTime) { }

    /// <summary>Asks whether the player wants to leave. Returns false if the general question must be shown instead.</summary>
    public virtual bool TryAskBeforeLeaving() => false;

    /// <summary>Shows a panel with buttons for developers. Players never see it.</summary>
    public void InitDebugPanel()
    {
        if (ResourceManager.Instance.LoadSceneObject("Assets/GameRes/NewUI/CommonPop/Prefabs/subgame_debug_panel.prefab") is not { } panel)
            return;
        UIManager.Instance.OpenTopWindow(panel);
        debugPanel = panel.Get<SubGameDebugPanel>();
        OnInitDebugPanel();
    }

    public void RegisterDebugAction(string buttonText, Action onClicked) => debugPanel?.AddButton(buttonText, onClicked);

    /// <summary>Runs an action after a delay, unless the player has left the game by then.</summary>
    protected void After(int milliseconds, Action action) => TimerScheduler.Instance.DelayCall(milliseconds, () =>
    {
        if (!SubGameManager.CheckNull() && SubGameManager.Instance.GetCurrentSubGame() == this) action();
    });

    /// <summary>Called when a gift appears or disappears.</summary>
    /// <param name="show">True when the gift appears, and false when it disappears.</param>
    protected virtual void OnGift(GiftManager.GiftInfo gift, bool show) { }

    /// <summary>Returns a player's name as it is shown in messages about gifts.</summary>
    protected virtual string GetNameForGifts(long playerUid) =>
        FormTeamDataManager.Instance.GetPlayerDataByUid(playerUid)?.User?.Nickname ?? "";

    /// <summary>Adds buttons for developers to the debug panel. Games override this to add their own buttons.</summary>
    protected virtual void OnInitDebugPanel()
    {
        RegisterDebugAction(
            "充值", () => UIManager.Instance.OpenPopWindow(UIDef.UIRecharge, args: new RechargeController.Arg { source = "debug_panel" }));
        RegisterDebugAction("回到组队界面", () => App.QuitToGameEntry());
    }
}
