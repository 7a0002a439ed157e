using DefProto;
using GameType = DefProto.Game.Types.Type;

namespace Client;

/// <summary>The panel of the group that looks for a match.</summary>
public sealed partial class SceneParkController
{
    private void OnGroupInfoPush(SCGroupPush push)
    {
        if (MatchGroupController.Instance.CurrentType is GameType.ParkourLocal or GameType.ParkourFree)
            MatchGroupController.Instance.CreateParkourGroupView();
    }
}
