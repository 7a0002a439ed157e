/*
 * Fills a portrait from a player record and greys it while the player is offline. SetData passes
 * the online state on to SetOnline, which can also be called alone later. OnCreate must run before
 * either, because it saves the clock colour that SetOnline restores.
 */
using PlayerRecord = DefProto.Billiards.Types.Player;

namespace Client;

/// <summary>A player's portrait beside the billiards table. Its frame shows how much time is left for the turn.</summary>
public sealed class PlayerIcons : Component
{
    private static readonly Color offlineColor = new(0.6f, 0.6f, 0.6f);

    public Image avatar;
    public Image clock;
    public Image border;
    public Text nameText;
    public SceneObject offlineGo;

    /// <summary>
    /// Kept separately because going offline overwrites clock.Color.
    /// </summary>
    private Color clockColor;

    [NotASetting]
    public long Uid { get; private set; }

    public float RemainingTimeShare
    {
        get => clock.Fill;
        // Out-of-range shares are limited, so 1.2 shows a full frame and -0.1 an empty one.
        set => clock.Fill = Math.Clamp(value, 0, 1);
    }

    internal void SetData(PlayerRecord player, bool isOnline)
    {
        Uid = player.Uid;
        nameText.Value = player.Nickname;
        FormTeamDataManager.Instance.ShowHeadPic(avatar, player.PhotoUrl);
        SetOnline(isOnline);
    }

    internal void SetOnline(bool isOnline)
    {
        (avatar.Color, border.Color, clock.Color) = isOnline
            ? (Color.White, Color.White, clockColor)
            : (offlineColor, offlineColor, offlineColor);
        offlineGo.IsActive = !isOnline;
    }

    protected override void OnCreate() => clockColor = clock.Color;
}
