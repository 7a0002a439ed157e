namespace Client;

/// <summary>Shows an object of a mini-game only to its players, or only to spectators.</summary>
public sealed class SeenBy : Component
{
    public bool watchers;

    protected override void OnStart() => Object.IsActive = FormTeamDataManager.Instance.SelfIsInTeam != watchers;
}
