/*
 * Lists the sorted ghost chase teams, keeping the default winner phrase.
 */
using DefProto;

namespace Client;

public sealed class GhostChaseDetailController : ContestDetailController
{
    private protected override List<Team> Teams => DataManager.Instance.GetSortedGhostTeamDataList();
}
