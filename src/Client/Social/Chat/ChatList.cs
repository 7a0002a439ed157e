using ChatType = DefProto.CSSceneChat.Types.Type;

namespace Client;

/// <summary>The list of messages in the scene's chat, with the newest one at the end.</summary>
public sealed class ChatList : Component
{
    private const float RefreshTime = 60;

    /// <summary>The minimum speed at which new messages move into view, in units per second.</summary>
    private const float MinRiseSpeed = 240;

    public RowList list;
    public SceneObject emptyObj;

    /// <summary>The minimum number of rows. Rows without a message are empty.</summary>
    public int leastRows;

    /// <summary>Whether new messages move into view slowly, instead of appearing at once.</summary>
    public bool rises;

    private double lastRefresh;
    private bool isScrollingToEnd;

    public void ScrollToNewest()
    {
        Show();
        isScrollingToEnd = true;
    }

    protected override void OnEnable()
    {
        EventDispatcher.Instance.AddListener(EventType.WorldChatAddMessage, OnMessageAdded);
        ScrollToNewest();
    }

    protected override void OnDisable() => EventDispatcher.RemoveListenersOf(this);

    protected override void OnFrame()
    {
        if (World.Time.Now - lastRefresh > RefreshTime)
        {
            // Stay at the end of the list, because updating the messages' ages can make the list longer.
            isScrollingToEnd |= list.View.Scrolled >= list.View.Most;
            Show();
        }
        if (!isScrollingToEnd) return;
        // Jump to the end of the list, unless new messages should move into view slowly.
        var (view, before) = (list.View, list.View.Scrolled);
        list.ScrollToEnd();
        if (rises && before > 0)
            view.Scrolled = MathF.Min(before + MathF.Max(MinRiseSpeed, (view.Most - before) * 2) * World.Time.Delta, view.Most);
        isScrollingToEnd = view.Scrolled < view.Most;
    }

    /// <summary>Scrolls to the new message, unless it is from someone else and the player is reading older ones.</summary>
    private void OnMessageAdded()
    {
        var chat = WorldChatDataManager.Instance;
        var newest = chat.GetWorldChatData(ChatType.Scene, chat.GetWorldChatCount(ChatType.Scene) - 1);
        var isReadingOlderMessages = !rises && !isScrollingToEnd && list.View.Scrolled < list.View.Most;
        if (isReadingOlderMessages && newest is not null && newest.Uid != DataManager.Instance.uid) Show();
        else ScrollToNewest();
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
