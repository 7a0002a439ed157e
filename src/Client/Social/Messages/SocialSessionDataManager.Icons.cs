namespace Client;

/// <summary>Loads the portraits of the player and their friends, and limits how often each friend can be invited.</summary>
public sealed partial class SocialSessionDataManager
{
    /// <summary>URL parameters that make the picture server return a small version of a portrait.</summary>
    public const string HeadImageSuffix = "x-image-process=image/resize,w_160/quality,q_80/format,png";

    private const int HeadSize = 160;
    private const float InvitePause = 60;

    private readonly Dictionary<string, AccountIcon> icons = [];
    private readonly Dictionary<string, double> inviteTimes = [];

    public Sprite? GetAccountSprite(string account, string url) =>
        icons.TryGetValue(account, out var icon) && icon.Url == url ? icon.IconSprite : null;

    public bool IsCanLoad(string account) => !icons.TryGetValue(account, out var icon) || icon is { IsLoading: false, IsLoaded: false };

    public void SetAccountSprite(string account, string url, Sprite? picture, bool isLoading, bool isLoaded)
    {
        if (!icons.TryGetValue(account, out var icon)) icons[account] = icon = new AccountIcon();
        if (url.Length > 0) icon.Url = url;
        if (!isLoading) icon.IconSprite = picture;
        (icon.IsLoaded, icon.IsLoading) = (isLoaded, isLoading);
    }

    public static bool IsAddSuffix(string url) =>
        ClientSettings.Current.PictureHost is { Length: > 0 } host && url.Contains(host, StringComparison.Ordinal);

    public void ClearHeadDic() => icons.Clear();

    /// <summary>Returns the portrait of an account, or null while it is being loaded.</summary>
    /// <param name="done">Runs when a missing portrait has been loaded.</param>
    public Sprite? GetOrLoadPortrait(string account, string url, Action done)
    {
        if (MessageMedia.GetAvatarId(url) is { } avatar) AvatarDownloadController.Instance.DownloadIfMissing(avatar, done);
        if ((MessageMedia.FindPortrait(url) ?? GetAccountSprite(account, url)) is { } known) return known;
        if (url.Length == 0 || !IsCanLoad(account)) return null;
        SetAccountSprite(account, url, null, true, false);
        MessageMedia.LoadPicture(IsAddSuffix(url) ? MessageMedia.AddQuery(url, HeadImageSuffix) : url, HeadSize, picture =>
        {
            SetAccountSprite(account, url, picture, false, true);
            done();
        });
        return null;
    }

    /// <summary>Returns whether the player's last invitation to a friend was more than a minute ago.</summary>
    public bool IsCanSendInvite(string account) =>
        account.Length > 0 && (!inviteTimes.TryGetValue(account, out var last) || World.Current.Time.Now - last > InvitePause);

    public void SetIniteDic(string account)
    {
        if (account.Length > 0) inviteTimes[account] = World.Current.Time.Now;
    }

    private sealed class AccountIcon
    {
        public string Url = "";
        public Sprite? IconSprite;
        public bool IsLoading;
        public bool IsLoaded;
    }
}
