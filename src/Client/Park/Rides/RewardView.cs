using DefProto;

namespace Client;

/// <summary>How windows show what somebody has found.</summary>
internal static class RewardView
{
    private const int IsAvatar = 1;

    public static void Show(Image picture, Text text, string news, Item? item)
    {
        var row = TableManager.Instance.GetItemByID(item?.ItemConfigId ?? 0);
        picture.Object.IsActive = row?.Type == IsAvatar;
        // The find stands on a line of its own, however long its name is.
        text.Value = row is null ? "" : news.Replace("，", "，\n") + row.Name;
        if (row?.Type == IsAvatar) Util.LoadAndSetImageSprite(picture, "UI/Park/Textures/Item/" + row.Icon);
    }

    /// <summary>A look that was found is worn when the player chooses it.</summary>
    public static void ShowWhere(Item? item)
    {
        if (TableManager.Instance.GetItemByID(item?.ItemConfigId ?? 0)?.Type == IsAvatar) Util.ShowFlyText("新形象收好啦，点“形象”就能换上");
    }
}
