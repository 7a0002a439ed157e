using SessionData = Client.SocialSessionDataManager.SessionData;

namespace Client;

/// <summary>A row in the list of private conversations, with a friend's portrait, name and number of unread messages.</summary>
public sealed class SessionItem : Component
{
    private const float NameSpeed = 50;

    /// <summary>The width of the space for the name, in units. Longer names scroll.</summary>
    private const float MaxNameWidth = 306;
    private const float NameStart = -266;

    public Image head;
    public Text nameText;

    /// <summary>The part of the row that scrolls if the name is too long.</summary>
    public UIRect nameContent;
    public PlayerStateView state;
    public SceneObject selected;
    public SceneObject bubbleSelected;
    public SceneObject badge;
    public Text redText;
    public SceneObject roundBadge;
    public UIRect ovalBadge;

    private UISocialize main;
    private string account = "";
    private bool isNameMoving;
    private float moveLimit;

    public void SetData(UISocialize window, SessionData? session)
    {
        this.main = window;
        if (session is null) return;
        account = session.Account;
        HighlightIfSelected(SocialSessionDataManager.Instance.CurrentSelectAccount);
        state.Show(session.State);
        ShowName(session.ShownName);
        SetRedTxt(SocialSessionDataManager.Instance.GetChatRedNum(account));
        head.Sprite = SocialSessionDataManager.Instance.GetOrLoadPortrait(
            account, session.HeadIconUrl, () => EventDispatcher.Instance.DispatchEvent(EventType.IMChatSessionUpdate))
            ?? Util.GetHeadPic(0);
    }

    public void OnClickSelect() => main.SelectFriend(account);

    /// <summary>Opens the menu for this friend next to the row.</summary>
    public void ShowTip()
    {
        main.ShowSeeionTip(account, Transform.Position);
        OnClickSelect();
    }

    internal void HighlightIfSelected(string selectedAccount) => selected.IsActive = bubbleSelected.IsActive = account == selectedAccount;

    internal void SetRedTxt(int unreadCount)
    {
        badge.IsActive = unreadCount > 0;
        roundBadge.IsActive = unreadCount < 10;
        ovalBadge.Object.IsActive = unreadCount >= 10;
        ovalBadge.Size = new Vector2(unreadCount > 99 ? 80 : 60, 35);
        redText.Value = unreadCount > 99 ? "99+" : unreadCount.ToString();
    }

    protected override void OnFrame()
    {
        if (!isNameMoving) return;
        var x = nameContent.Offset.X - NameSpeed * World.Time.Delta;
        nameContent.Offset = new Vector2(x < -moveLimit ? 0 : x, 0);
    }

    private void ShowName(string name)
    {
        if (nameText.Value == name) return;
        nameText.Value = name;
        var width = nameText.Measure(float.PositiveInfinity).X;
        isNameMoving = width > MaxNameWidth;
        moveLimit = width + MaxNameWidth;
        nameContent.Offset = new Vector2(isNameMoving ? NameStart : 0, 0);
        nameContent.Size = new Vector2(isNameMoving ? moveLimit : 0, 50);
        // Show the beginning of a long name first. After that, the name scrolls in from the right edge.
        nameText.Rect.Offset = new Vector2(isNameMoving ? -NameStart : 0, 0);
    }
}
