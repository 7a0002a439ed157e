using DefProto;

namespace GameServer;

public sealed partial class GameService
{
    [Push("room.eliminate.info_push")]
    private void OnSCEliminateInfoPush(SCEliminateInfoPush push) => EliminateDataManager.Instance.SetEliminateInfo(push);

    [Push("room.eliminate.scene_push")]
    private void OnSCEliminateScenePush(SCEliminateScenePush push) => EliminateDataManager.Instance.SetEliminateScenePush(push);

    [Push("room.eliminate.action_push")]
    private void OnSCEliminateActionPush(SCEliminateActionPush push) => EliminateDataManager.Instance.SetEliminateActionPush(push);

    [Push("room.eliminate.level_push")]
    private void OnSCEliminateLevelPush(SCEliminateLevelPush push) => EliminateDataManager.Instance.SetEliminateLevelPush(push);
}
