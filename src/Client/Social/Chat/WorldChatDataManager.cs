namespace Client;

/// <summary>What is said in the scene and in the world.</summary>
public sealed partial class WorldChatDataManager : Singleton<WorldChatDataManager>, IOnClear
{
    public void AddWorldChatData(DefProto.CSSceneChat.Types.Type type, IEnumerable<DefProto.SceneChatMessageBody> messages) { }

    public void OnClear() { }
}
