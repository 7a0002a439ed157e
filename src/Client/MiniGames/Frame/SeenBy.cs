namespace Client;

/// <summary>Shows an object only to the players of a mini-game, or only to its spectators.</summary>
public sealed class SeenBy : Component
{
    public bool watchers;

    protected override void OnStart() => Object.IsActive = FormTeamDataManager.Instance.SelfIsInTeam != watchers;
}
