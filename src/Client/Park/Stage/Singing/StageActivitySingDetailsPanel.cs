namespace Client;

/// <summary>A window with the results of a singing contest, best singer first. Singers who have left the stage are still listed.</summary>
public sealed class StageActivitySingDetailsPanel : UIPopWindow
{
    public RowList list;
    public SceneObject nobody;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        var contest = StageActivityManager.Instance.CurrentStageActivity;
        var singers = DataManager.Instance.stagePlayers.Union(
            contest.RatedSingers.Where(uid => GameManager.Instance.GetPlayer(uid) is not null))
            .OrderByDescending(uid => contest.GetResults(uid).CurrentVote)
            .ThenByDescending(uid => contest.GetResults(uid).Grade ?? 0)
            .ThenByDescending(uid => contest.GetResults(uid).CurrentFirework + contest.GetResults(uid).Bouquets)
            .ToList();
        nobody.IsActive = singers.Count == 0;
        list.Show(singers, (row, uid) => row.Get<StageActivitySingItem>()!.Show(uid, contest.GetResults(uid)));
    }
}
