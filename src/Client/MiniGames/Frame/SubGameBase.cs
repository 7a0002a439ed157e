namespace Client;

/// <summary>
/// A mini-game while it is played. The frame makes it when the player stands in the game's scene, starts it, runs it every
/// frame, and clears it when the player leaves.
/// </summary>
public abstract class SubGameBase
{
    private SubGameDebugPanel? debugPanel;

    public virtual string GameName => "";

    public virtual int GameId => 0;

    public virtual SubGameType GameType => SubGameType.None;

    /// <summary>Opens the game's windows and listens to what the server tells.</summary>
    public virtual void Init() { }

    /// <param name="players">Who is in the scene already, the player too.</param>
    public virtual void Init(IList<DefProto.Player> players) => Init();

    /// <summary>Stops listening. What stands in the scene goes with it.</summary>
    public virtual void Clear() { }

    public virtual void Update(float deltaTime) { }

    /// <summary>The player wants to go. A game may ask them in its own words.</summary>
    /// <returns>False when it doesn't.</returns>
    public virtual bool AskToLeave() => false;

    /// <summary>Shows buttons for those who build the game. Players never see them.</summary>
    public void InitDebugPanel()
    {
        if (ResourceManager.Instance.LoadSceneObject("Assets/GameRes/NewUI/CommonPop/Prefabs/subgame_debug_panel.prefab") is not { } panel) return;
        UIManager.Instance.OpenTopWindow(panel);
        debugPanel = panel.Get<SubGameDebugPanel>();
        OnInitDebugPanel();
    }

    public void RegisterDebugAction(string content, Action action) => debugPanel?.AddButton(content, action);

    /// <summary>Adds the game's buttons to those that all have.</summary>
    protected virtual void OnInitDebugPanel()
    {
        RegisterDebugAction("充值", () => UIManager.Instance.OpenPopWindow(UIDef.UIRecharge, args: new RechargeController.Arg { source = "debug_panel" }));
        RegisterDebugAction("回到组队界面", () => App.QuitToGameEntry());
    }
}
