namespace Client;

/// <summary>The matching puzzle that two play.</summary>
public sealed partial class EliminateDataManager : Singleton<EliminateDataManager>, IOnClear
{
    public void Init() { }

    public void SetEliminateInfo(DefProto.SCEliminateInfoPush push) { }

    public void SetEliminateScenePush(DefProto.SCEliminateScenePush push) { }

    public void SetEliminateActionPush(DefProto.SCEliminateActionPush push) { }

    public void SetEliminateLevelPush(DefProto.SCEliminateLevelPush push) { }

    public void OnClear() { }
}
