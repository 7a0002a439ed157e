/*
 * Shows a player's picture and name with a toggle, and reports each change of the toggle through
 * onSelect. The selection itself is kept by the caller, which passes it back as isSelected when it
 * fills the row again.
 */
namespace Client;

/// <summary>A row in a list from which the player chooses other players, for example to invite them.</summary>
public sealed class UIFriendItem : Component
{
    private static readonly Color Selected = new(143 / 255f, 134 / 255f, 1);
    private static readonly Color Unselected = new(231 / 255f, 231 / 255f, 231 / 255f);

    public Image head;
    public Text nameText;
    public Image background;
    public Toggle toggle;

    public void SetData(long uid, Action<long, bool> onSelect, bool isSelected, UIFriendListController.InvitationType invitationType)
    {
        if (GameManager.Instance.GetPlayer(uid)?.playerData is { } player)
        {
            Util.ShowHeadPic(head, player.avatar);
            nameText.Value = invitationType == UIFriendListController.InvitationType.Eliminate
                ? $"{player.nick_name}(关卡{player.eliminateLevel})"
                : player.nick_name;
        }
        // Remove the old handler before setting IsOn. Otherwise, filling a row again could report
        // a change for the player it showed before.
        toggle.Changed.RemoveAll();
        toggle.IsOn = isSelected;
        Show(isSelected);
        toggle.Changed.Add(isOn =>
        {
            onSelect(uid, isOn);
            Show(isOn);
        });
    }

    private void Show(bool isSelected)
    {
        background.Color = isSelected ? Selected : Unselected;
        nameText.Style = isSelected ? "light-strong" : "strong";
    }
}
