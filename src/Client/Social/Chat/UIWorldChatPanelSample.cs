/*
 * Shows the chat window, the small chat and the large chat with sample messages, and the first two
 * also without adding any. The messages go into the shared WorldChatDataManager, so they are still
 * there for the next sample. Repeated calls append them again until its limit drops the oldest.
 */
using SceneChatMessageBody = DefProto.SceneChatMessageBody;

namespace Gallery;

public sealed class UIWorldChatPanelSample : Sample
{
    public void ShowWithoutMessages() => UIManager.Instance.ShowSubPopWindow(UIDef.UIWorldChat);

    public void ShowMessages()
    {
        AddMessages();
        UIManager.Instance.ShowSubPopWindow(UIDef.UIWorldChat);
    }

    public void ShowSmallChat()
    {
        AddMessages();
        CreateSmallChat();
    }

    public void ShowEmptySmallChat() => CreateSmallChat();

    public void ShowLargeChat()
    {
        AddMessages();
        // The search includes inactive objects, because the large chat may be switched off until
        // Open is called.
        CreateSmallChat().GetBelow<MainWorldChat>(inactiveToo: true)!.Open();
    }

    private static SceneObject CreateSmallChat()
    {
        var chat = ResourceManager.Instance.LoadSceneObject("UI/Common/Prefabs/world_chat")!;
        chat.SetParent(UIRoot.Instance.m_Level);
        return chat;
    }

    private static void AddMessages()
    {
        (string, string)[] lines =
        [
            ("小满", "今天天气真好！"), ("老船长", "有人一起坐摩天轮吗？"), ("", "咦？"), ("小满", "😂😂"), ("豆花", "来啦来啦"),
            ("米朵", "湖边的风好舒服，我在码头旁边的长椅上等你们，记得带上爆米花和气球哦"),
        ];
        // Six lines in steps of 55 seconds make the first 5 × 55 = 275 seconds old, shown as 4
        // minutes, and the last one new.
        WorldChatDataManager.Instance.AddWorldChatData(
            DefProto.CSSceneChat.Types.Type.Scene,
            lines.Select((line, i) => new SceneChatMessageBody
            {
                NickName = line.Item1,
                Text = line.Item2,
                Timestamp = TimeUtil.GetServerTimeStampToMilliseconds() - (lines.Length - i - 1) * 55_000,
            }));
    }
}
