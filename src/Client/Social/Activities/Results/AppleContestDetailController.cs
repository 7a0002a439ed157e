/*
 * Fills the contest window with the sorted apple teams and words the winner's sentence for apple
 * picking.
 */
using DefProto;

namespace Client;

public sealed class AppleContestDetailController : ContestDetailController
{
    private protected override List<Team> Teams => DataManager.Instance.GetSortedAppleTeamDataList();

    private protected override string WinnerPhrase => "获得摘苹果";
}
