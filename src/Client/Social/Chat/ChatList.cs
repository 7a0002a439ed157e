using ChatType = DefProto.CSSceneChat.Types.Type;

namespace Client;

/// <summary>Shows what is said in the scene, the newest at the end, and keeps the times true.</summary>
public sealed class ChatList : Component
{
    private const float RefreshTime = 60;

    /// <summary>Units a second at which new lines come in; faster when there are several.</summary>
    private const float RiseSpeed = 240;

    public RowList list;
    public SceneObject emptyObj;

    /// <summary>The list has so many rows even when less was said.</summary>
    public int leastRows;

    /// <summary>New lines push the old ones up instead of standing there at once.</summary>
    public bool rises;

    private double lastRefresh;
    private bool hasNews;

    public void ShowNewest()
    {
        Show();
        hasNews = true;
    }

    protected override void OnEnable()
    {
        EventDispatcher.Instance.AddListener(EventType.WorldChatAddMessage, ShowNews);
        ShowNewest();
    }

    protected override void OnDisable() => EventDispatcher.Forget(this);

    protected override void OnFrame()
    {
        if (World.Time.Now - lastRefresh > RefreshTime)
        {
            // A longer time may break a line once more: whoever saw the end still does.
            hasNews |= list.View.Scrolled >= list.View.Most;
            Show();
        }
        if (!hasNews) return;
        // Only now are the new lines as high as they are long.
        var (view, before) = (list.View, list.View.Scrolled);
        list.GoToEnd();
        if (rises && before > 0)
            view.Scrolled = MathF.Min(before + MathF.Max(RiseSpeed, (view.Most - before) * 2) * World.Time.Delta, view.Most);
        hasNews = view.Scrolled < view.Most;
    }

    /// <summary>Whoever looks up what was said before goes on reading there, until they say something themselves.</summary>
    private void ShowNews()
    {
        var chat = WorldChatDataManager.Instance;
        var newest = chat.GetWorldChatData(ChatType.Scene, chat.GetWorldChatCount(ChatType.Scene) - 1);
        var looksBack = !rises && !hasNews && list.View.Scrolled < list.View.Most;
        if (looksBack && newest is not null && newest.Uid != DataManager.Instance.uid) Show();
        else ShowNewest();
    }

    private void Show()
    {
        lastRefresh = World.Time.Now;
        var chat = WorldChatDataManager.Instance;
        var count = chat.GetWorldChatCount(ChatType.Scene);
        emptyObj.IsActive = count == 0;
        list.Show(
            Enumerable.Range(0, Math.Max(count, leastRows)),
            (row, index) => row.Get<WorldChatMsgItem>()!.SetItemData(chat.GetWorldChatData(ChatType.Scene, index)));
    }
}
