using DefProto;
using ChatType = DefProto.CSSceneChat.Types.Type;

namespace Client;

/// <summary>What has been said lately in the scene and in the world.</summary>
public sealed class WorldChatDataManager : Singleton<WorldChatDataManager>, IOnClear
{
    private const int UsualMost = 50;

    private readonly Dictionary<ChatType, List<SceneChatMessageBody>> m_WorldChatDic = [];

    /// <summary>What was begun in the chat's window and not sent.</summary>
    public string Draft { get; set; } = "";

    public void AddWorldChatData(ChatType type, IEnumerable<SceneChatMessageBody>? messages)
    {
        if (messages is not null)
        {
            if (!m_WorldChatDic.TryGetValue(type, out var list)) m_WorldChatDic[type] = list = [];
            foreach (var message in messages)
            {
                // Here everybody goes by the name over their head.
                if (GameManager.Instance.GetPlayer(message.Uid) is { } player) message.NickName = player.playerData.nick_name;
                list.Add(message);
            }
            var most = TableManager.Instance.GetGlobalConfigList()?.FirstOrDefault()?.ChatCacheMax ?? UsualMost;
            if (list.Count > most) list.RemoveRange(0, list.Count - most);
        }
        if (type == ChatType.Scene) EventDispatcher.Instance.DispatchEvent(EventType.WorldChatAddMessage);
    }

    public SceneChatMessageBody? GetWorldChatData(ChatType type, int index) =>
        m_WorldChatDic.TryGetValue(type, out var list) && index >= 0 && index < list.Count ? list[index] : null;

    public int GetWorldChatCount(ChatType type) => m_WorldChatDic.GetValueOrDefault(type)?.Count ?? 0;

    public void ClearAllList() => m_WorldChatDic.Clear();

    public void OnClear()
    {
        ClearAllList();
        Draft = "";
    }
}
