using DefProto;
using ChatType = DefProto.CSSceneChat.Types.Type;

namespace Client;

/// <summary>Stores the latest messages of the chat.</summary>
public sealed class WorldChatDataManager : Singleton<WorldChatDataManager>, IOnClear
{
    private const int DefaultMaxMessages = 50;

    private readonly Dictionary<ChatType, List<SceneChatMessageBody>> m_WorldChatDic = [];

    /// <summary>The message that the player has begun to write in the chat window, but not sent.</summary>
    public string Draft { get; set; } = "";

    public void AddWorldChatData(ChatType type, IEnumerable<SceneChatMessageBody>? messages)
    {
        if (messages is not null)
        {
            if (!m_WorldChatDic.TryGetValue(type, out var list)) m_WorldChatDic[type] = list = [];
            foreach (var message in messages)
            {
                // Use the name shown above the sender's head, because it may be different in this park.
                if (GameManager.Instance.GetPlayer(message.Uid) is { } player) message.NickName = player.playerData.nick_name;
                list.Add(message);
            }
            var most = TableManager.Instance.GetGlobalConfigList()?.FirstOrDefault()?.ChatCacheMax ?? DefaultMaxMessages;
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
