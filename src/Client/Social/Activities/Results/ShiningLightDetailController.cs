using DefProto;

namespace Client;

public sealed class ShiningLightDetailController : ContestDetailController
{
    private protected override List<Team> Teams => DataManager.Instance.GetSortedShiningLightTeamDataList();

    private protected override string Contest => "明星闪耀";
}
