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
        var singers = DataManager.Instance.stagePlayers.Union(contest.Judged.Where(uid => GameManager.Instance.GetPlayer(uid) is not null))
            .OrderByDescending(uid => contest.Of(uid).CurrentVote)
            .ThenByDescending(uid => contest.Of(uid).Grade ?? 0)
            .ThenByDescending(uid => contest.Of(uid).CurrentFirework + contest.Of(uid).Bouquets)
            .ToList();
        nobody.IsActive = singers.Count == 0;
        list.Show(singers, (row, uid) => row.Get<StageActivitySingItem>()!.Show(uid, contest.Of(uid)));
    }
}
