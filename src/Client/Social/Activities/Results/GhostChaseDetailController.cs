using DefProto;

namespace Client;

public sealed class GhostChaseDetailController : ContestDetailController
{
    private protected override List<Team> Teams => DataManager.Instance.GetSortedGhostTeamDataList();

    private protected override string Contest => "鬼抓人";
}
