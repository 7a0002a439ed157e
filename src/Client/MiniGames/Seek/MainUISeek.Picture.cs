using DefProto;

namespace Client;

/// <summary>Shows the picture with its items, and lets one player scroll it for everyone.</summary>
public sealed partial class MainUISeek
{
    /// <summary>Half the height of the picture in the server's coordinates.</summary>
    private const int m_ServerHeight = 650;
    private const float Border = 150;
    private const int FindTime = 200;

    /// <summary>
    /// The greatest distance of a click from an item's centre, as a multiple of the item's radius. It includes the corners.
    /// </summary>
    private const float MaxClickDistance = 1.7f;

    public ScrollView scroll;
    public UIRect content;
    public SceneObject itemTemplate;
    public SceneObject correctMark;
    public UISeekReward timeBonus;
    public UISeekReward timePenalty;
    public UISeekMagnifier flyingMagnifier;
    public SceneObject magnifierButton;

    private readonly Dictionary<long, SeekItemBtn> m_SeekTargetDic = [];
    private readonly List<long> m_MagnifyingList = [];
    private float m_ScalePos;
    private Vector2 middle;
    private Vector2 room;
    private bool isFinding;

    /// <summary>The available space for the picture. It changes with the size of the window.</summary>
    private Vector2 Room => scroll.Get<UIRect>()!.Parent!.Actual;

    /// <summary>When the player starts to drag the picture, asks the server to let them scroll it for everyone.</summary>
    public void OnBeginDrag()
    {
        // Players who see the whole picture have nothing to scroll, and would only keep others from scrolling.
        if (scroll.Most > 0) GameService.Instance.OnCSFindSomethingSlideBegin();
    }

    public void OnEndDrag()
    {
        scroll.Stop();
        GameService.Instance.OnCSFindSomethingSlideEnd();
    }

    public void OnValueChange()
    {
        // 0 means that the server hasn't confirmed yet who may scroll. Report the position anyway.
        if (Game?.CurrentSlidePlayerId is { } slider && (slider == 0 || slider == DataManager.Instance.uid))
            GameService.Instance.OnCSFindSomethingSlideUpdate(scroll.Share);
    }

    /// <summary>
    /// Returns the item that the player probably meant to click on. Where items overlap, those that are needed now come first.
    /// </summary>
    internal SeekItemBtn FindClickedItem(SeekItemBtn clickedItem)
    {
        var pointer = World.Input.Frame.PointerPosition;
        if (clickedItem.DistanceTo(pointer) > MaxClickDistance) return clickedItem;
        return content.Object.GetAllBelow<SeekItemBtn>().Where(item => item.DistanceTo(pointer) <= 1)
            .OrderByDescending(IsNeeded).ThenBy(m_SeekTargetDic.ContainsValue).ThenBy(item => item.DistanceTo(pointer))
            .FirstOrDefault(clickedItem);
    }

    private static bool IsNeeded(SeekItemBtn item) => Game?.FindSomethingInfo is { } info && info.CurrentStage < info.Stages.Count
        && info.Stages[info.CurrentStage].Targets.Any(
            target =>
                target.Finish < target.Count
                    && TableManager.Instance.GetFindSomethingPicByID(item.PicId)?.KeyWords?.Contains(target.KeyId) == true);

    private void CreateImageData(SCFindSomethingInfoPush info)
    {
        foreach (var item in m_SeekTargetDic.Values) Util.DestroySceneObject(item);
        m_SeekTargetDic.Clear();
        m_MagnifyingList.Clear();
        foreach (var item in info.Items.Values) AddItem(item, false);
        FitPicture();
        scroll.Share = 0;
    }

    /// <summary>Fits the picture into the available space. On a wide screen, the whole picture is visible at once.</summary>
    private void FitPicture()
    {
        if (Game?.FindSomethingInfo is not { } info) return;
        Get<UIRect>()!.UpdateLayoutNow();
        room = Room;
        var last = info.Items.Values.Select(item => item.Position.X).DefaultIfEmpty().Max();
        m_ScalePos = room.Y / 2 / m_ServerHeight;
        if (World.Surface.IsWide) m_ScalePos = MathF.Min(m_ScalePos, (room.X - Border) / last);
        var width = last * m_ScalePos + Border;
        content.Size = new Vector2(width, 0);
        scroll.Get<UIRect>()!.Size = new Vector2(MathF.Min(width, room.X), 0);
        middle = new Vector2(width / 2, m_ServerHeight * m_ScalePos);
        foreach (var item in m_SeekTargetDic.Values) item.SetLayout(m_ScalePos, middle);
    }

    private SeekItemBtn AddItem(FindSomething.Types.Item item, bool isNew)
    {
        var copy = itemTemplate.CopyTo(content.Object);
        copy.IsActive = true;
        var button = copy.Get<SeekItemBtn>()!;
        m_SeekTargetDic.TryAdd(item.Uuid, button);
        button.SetData(item, isNew, m_IsSelfPlaying);
        button.SetLayout(m_ScalePos, middle);
        return button;
    }

    private void FindSomethingInfoUpdate(SCFindSomethingFlushPush push)
    {
        UpdateData();
        if (Game?.FindSomethingInfo is null) return;
        var found = push.RemoveItem is { } removed ? m_SeekTargetDic.GetValueOrDefault(removed.Uuid) : null;
        ShowClickResult(push, found);
        if (push.ClickWrongItem != 0) SoundManager.Instance.PlayEffectMusic(Sounds + "Error");
        if (found is not null) RemoveFoundItem(push, found);
        else ShowMagnifierCount();
        // Put the new item behind all others, but in front of the background, which has index 0.
        if (push.FlushItem is { } fresh) AddItem(fresh, true).Object.ChildIndex = 1;
        if (push.MagnifierItemUid != 0)
        {
            MoveToTarget(push.MagnifierItemUid);
            m_MagnifyingList.Add(push.MagnifierItemUid);
        }
        m_MagnifyingCanUseTime = push.MagnifierCoolDownTs;
    }

    private void ShowClickResult(SCFindSomethingFlushPush push, SeekItemBtn? foundItem)
    {
        if (push.CountDownOffset == 0)
        {
            if (foundItem is not null && !push.RemoveItem.ChestMagnifier) ShowCopyAtItem(correctMark, foundItem);
            return;
        }
        var (template, item) = push.CountDownOffset < 0
            ? (timePenalty, m_SeekTargetDic.GetValueOrDefault(push.ClickWrongItem))
            : (timeBonus, foundItem);
        if (item is not null) ShowCopyAtItem(template.Object, item).Get<UISeekReward>()!.SetData(push.CountDownOffset);
    }

    private SceneObject ShowCopyAtItem(SceneObject template, SeekItemBtn item)
    {
        var copy = template.CopyTo(content.Object);
        copy.Get<UIRect>()!.Offset = item.Get<UIRect>()!.Offset;
        copy.IsActive = true;
        return copy;
    }

    private void RemoveFoundItem(SCFindSomethingFlushPush push, SeekItemBtn foundItem)
    {
        var position = foundItem.Transform.Position;
        if (push.RemoveItem.ChestMagnifier)
        {
            var flying = flyingMagnifier.Object.CopyTo(flyingMagnifier.Object.Parent);
            flying.IsActive = true;
            flying.Transform.Position = position;
            flying.Get<UISeekMagnifier>()!.SetEndPos(magnifierButton.Transform.Position, ShowMagnifierCount);
        }
        else
        {
            ShowMagnifierCount();
        }
        if (push.Gift.ContainsKey(DataManager.Instance.uid)) ShowGiftIcon(position);
        foundItem.DestroySelf();
        m_SeekTargetDic.Remove(push.RemoveItem.Uuid);
        SoundManager.Instance.PlayEffectMusic(Sounds + "Yes");
    }

    /// <summary>Scrolls to an item and makes it pulse.</summary>
    private void MoveToTarget(long itemUuid)
    {
        isFinding = scroll.IsLocked = true;
        if (m_SeekTargetDic.TryGetValue(itemUuid, out var item))
        {
            var x = item.GetPosX() + middle.X;
            var view = scroll.Get<UIRect>()!.Width;
            scroll.Stop();
            scroll.Share = Math.Clamp((x - view / 2) / Math.Max(content.Width - view, 1), 0, 1);
        }
        this.RunAfter(FindTime, () =>
        {
            isFinding = false;
            scroll.IsLocked = !m_IsSelfPlaying;
        });
    }

    private void SCFindSomethingSlideUpdate(SCFindSomethingSlideUpdate push)
    {
        if (Game?.CurrentSlidePlayerId != DataManager.Instance.uid) scroll.Share = push.X;
    }
}
