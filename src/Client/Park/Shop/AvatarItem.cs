/*
 * Shows one avatar's picture and name, and passes its ID to the callback from InitData when
 * clicked. SetSelected shows the marker only if the chosen ID is its own.
 */
namespace Client;

/// <summary>One of the people that the player can be.</summary>
public sealed class AvatarItem : Component
{
    public Image head;
    public Text nameText;
    public SceneObject selected;

    private int avatar;
    private Action<int>? onClick;

    public void InitData(TableAvatar row, Action<int> onClick)
    {
        avatar = row.ID;
        this.onClick = onClick;
        nameText.Value = row.Name ?? "";
        Util.ShowHeadPic(head, avatar);
    }

    public void SetSelected(int chosen) => selected.IsActive = avatar == chosen;

    public void OnClick() => onClick?.Invoke(avatar);
}
