namespace Client;

/// <summary>Shows which level the players in the lobby will play next.</summary>
public sealed class UIFormTeamProgress : Component
{
    private const int MaxFirstLevel = 996;

    public UIFormTeamNum[] m_UINumArray;
    public SceneObject m_CustomPassObj;

    /// <summary>Shown instead of the levels until all seats are taken.</summary>
    public SceneObject m_IntroduceObj;

    public void OnClickInfo() => GameLoader.Instance?.ShowHelp();

    /// <summary>Shows the numbers of the next few levels.</summary>
    /// <param name="level">The next level that the players will play.</param>
    public void SetCustomPassData(int level)
    {
        var first = Math.Clamp(level, 1, MaxFirstLevel);
        foreach (var (index, number) in m_UINumArray.Index()) number.SetNum(first + index, first);
    }

    protected override void OnStart() => EventDispatcher.Instance.AddListener(EventType.FormTeamDataUpdate, FormTeamDataUpdate);

    private void FormTeamDataUpdate()
    {
        if (FormTeamDataManager.Instance.GetHouseGameData() is not { GameData: { } game } data) return;
        var level = SubGameManager.RealGameType switch
        {
            SubGameType.FindSomething => game.FindsomethingParam?.LevelId ?? 0,
            SubGameType.Tank => game.TankBattleParam?.LevelId ?? 0,
            _ => 0,
        };
        var isKnown = level >= 1 && data.Players.Count >= game.SlotNum;
        m_IntroduceObj.IsActive = !isKnown;
        m_CustomPassObj.IsActive = isKnown;
        if (isKnown) SetCustomPassData(level);
    }
}
