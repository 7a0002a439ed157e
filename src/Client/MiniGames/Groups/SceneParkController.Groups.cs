using DefProto;
using GameType = DefProto.Game.Types.Type;

namespace Client;

/// <summary>Opens the panel of the player's match group in the park.</summary>
public sealed partial class SceneParkController
{
    private void OnGroupInfoPush(SCGroupPush push)
    {
        if (MatchGroupController.Instance.CurrentType is GameType.ParkourLocal or GameType.ParkourFree)
            MatchGroupController.Instance.CreateParkourGroupView();
    }
}
