/*
 * Casts up to four rays a frame from the player's position and reports the puzzle item they find
 * to EliminateDataManager. OnFrame passes a hit to SetCurrentItemState, which GameManager also
 * calls once the player has walked to a tapped item. The item remembered here is the one with the
 * outline, so a new one replaces it only after ClearOutline.
 */
namespace Client;

/// <summary>Finds the item in front of the player in the matching puzzle, and marks it with an outline.</summary>
public sealed class EliminateRaycaster : SingletonOnce<EliminateRaycaster>
{
    private readonly LayerMask m_LayerMask = LayerMask.FromNames("EliminateItem");
    private EliminateItem? m_RecordEliminateItem;

    public EliminateItem? GetRayCastHitItem(Vector3 start, Vector3 direction, float distance) =>
        World.Physics.Raycast(start, direction, out var hit, distance, m_LayerMask) ? hit.Object.Parent?.Get<EliminateItem>() : null;

    public void SetCurrentItemState(EliminateItem item)
    {
        if (m_RecordEliminateItem != item)
        {
            ClearOutline();
            item.ShowOutline(true);
            m_RecordEliminateItem = item;
        }
        EliminateDataManager.Instance.SetDownItem(item);
    }

    protected override void OnFrame()
    {
        if (EliminateDataManager.Instance.IsPickUpItem() || GameManager.Instance.selfPlayer is not { } self) return;
        var start = self.playerData.position;
        var head = self.GetAvatarHeadObj()?.Transform ?? self.Transform;
        var slanted = Vector3.Transform(head.Forward, Quaternion.CreateFromAxisAngle(head.Right, 45 * Angle.ToRadians));
        // The first ray that finds an item wins. The slanted rays are about √2 times their
        // starting height long (0.4 × 1.41 ≈ 0.57), enough for a ray 45 degrees below level to get
        // back to the height of start.
        var found = GetRayCastHitItem(start + new Vector3(0, 0.4f, 0), slanted, 0.57f)
            ?? GetRayCastHitItem(start + new Vector3(0, 0.8f, 0), slanted, 1.14f)
            ?? GetRayCastHitItem(start, head.Forward, 0.8f)
            ?? GetRayCastHitItem(start, -Vector3.UnitY, 0.2f);
        if (found is not null)
        {
            SetCurrentItemState(found);
            return;
        }
        ClearOutline();
        EliminateDataManager.Instance.SetDownItem(null);
    }

    private void ClearOutline()
    {
        // The item may have been destroyed since, by a match or a level reset.
        if (m_RecordEliminateItem.IsAlive()) m_RecordEliminateItem.ShowOutline(false);
        m_RecordEliminateItem = null;
    }
}
