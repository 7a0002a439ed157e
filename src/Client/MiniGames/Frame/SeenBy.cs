namespace Client;

/// <summary>Something in a game that only its players see, or only those who watch.</summary>
public sealed class SeenBy : Component
{
    public bool watchers;

    protected override void OnStart() => Object.IsActive = FormTeamDataManager.Instance.SelfIsInTeam != watchers;
}
