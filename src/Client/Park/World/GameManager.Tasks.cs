namespace Client;

/// <summary>
/// What holds the player: rides, games, ceremonies, questions about them. Several may at once, and each ends in its own time, or when
/// it is gone itself. Whoever is held stands where they are, and nobody calls them away.
/// </summary>
public sealed partial class GameManager
{
    private readonly Dictionary<object, Controls> tasks = [];

    /// <summary>Invitations to other scenes wait: the scene has none, or the player is held.</summary>
    [NotASetting]
    public bool StopSceneInvitee { get => field || IsHeld; set; }

    public bool IsHeld => tasks.Count > 0;

    /// <summary>Something holds the player until it ends.</summary>
    /// <param name="useless">What would do nothing meanwhile, and goes.</param>
    public void BeginTask(object task, Controls useless = Controls.None)
    {
        tasks[task] = useless;
        ShowControls();
    }

    /// <summary>A window that stands for something in the world holds the player while it is open.</summary>
    public void Hold(UIPopWindow window) => BeginTask(window);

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
