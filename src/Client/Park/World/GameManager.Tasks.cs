namespace Client;

/// <summary>What takes the player up: rides, games, ceremonies. Several may at once, and each ends in its own time.</summary>
public sealed partial class GameManager
{
    private readonly Dictionary<object, Controls> tasks = [];

    /// <summary>Invitations to other scenes wait: the scene has none, or the player is busy.</summary>
    [NotASetting]
    public bool StopSceneInvitee { get => field || tasks.Count > 0; set; }

    /// <summary>Something takes the player up until it ends.</summary>
    /// <param name="useless">What would do nothing meanwhile, and goes.</param>
    public void BeginTask(object task, Controls useless = Controls.None)
    {
        tasks[task] = useless;
        ShowControls();
    }

    public void EndTask(object task)
    {
        if (!tasks.Remove(task)) return;
        ShowControls();
        if (!StopSceneInvitee) CheckSceneInvitee();
    }

    private void ShowControls()
    {
        var useless = Controls.None;
        foreach (var away in tasks.Values) useless |= away;
        mainUI?.HideControls(useless);
    }
}
