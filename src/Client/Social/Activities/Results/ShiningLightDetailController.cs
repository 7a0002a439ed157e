/*
 * Lists the sorted starlight teams, keeping the default winner phrase.
 */
using DefProto;

namespace Client;

public sealed class ShiningLightDetailController : ContestDetailController
{
    private protected override List<Team> Teams => DataManager.Instance.GetSortedShiningLightTeamDataList();
}
