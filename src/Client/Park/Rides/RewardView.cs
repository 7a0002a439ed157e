using DefProto;

namespace Client;

/// <summary>Shows what the player has caught while fishing, or found in a treasure box.</summary>
internal static class RewardView
{
    private const int AvatarItemType = 1;

    public static void Show(Image picture, Text text, string message, Item? item)
    {
        var row = TableManager.Instance.GetItemByID(item?.ItemConfigId ?? 0);
        picture.Object.IsActive = row?.Type == AvatarItemType;
        // Put the reward's name on a separate line, because it may be long.
        text.Value = row is null ? "" : message.Replace("，", "，\n") + row.Name;
        if (row?.Type == AvatarItemType) Util.LoadAndSetImageSprite(picture, "UI/Park/Textures/Item/" + row.Icon);
    }

    /// <summary>Tells the player how to put on an avatar that they have just won.</summary>
    public static void ShowAvatarHint(Item? item)
    {
        if (TableManager.Instance.GetItemByID(item?.ItemConfigId ?? 0)?.Type == AvatarItemType) Util.ShowFlyText("新形象收好啦，点“形象”就能换上");
    }
}
