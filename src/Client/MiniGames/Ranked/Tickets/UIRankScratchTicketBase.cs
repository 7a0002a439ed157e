/*
 * Runs the scratching that the ticket classes share. OnOpened passes the card to the subclass's
 * SetData, which creates the cells, and AllCellDic keeps them by ID. Pointer strokes go to the
 * cells' masks, OnScratch collects points in DrawPoints, and OnFrame sends them in batches, while
 * incoming pushes draw points on the same masks. When a cell is finished or the prize is claimed,
 * the win checks run again for the whole ticket, because a win can depend on other cells.
 */
using DefProto;
using Card = DefProto.Scratch.Types.Card;
using CellScratch = DefProto.Scratch.Types.CellScratch;

namespace Client;

/// <summary>
/// The window for scratching a ticket. Both players of the pair scratch the ticket together, and everyone else in the lobby watches.
/// </summary>
public abstract class UIRankScratchTicketBase : UIPopWindow, IPointerDown, IPointerHeld
{
    private const float NetSyncTime = 0.3f;
    private const float StrokeStep = 13;
    /// <summary>
    /// The value that a cell's mask must exceed for the cell to count as nearly finished when
    /// OnFrame decides whether to show the finish button.
    /// </summary>
    private const double AlmostDone = 40;

    public SceneObject EffectRoot;
    public Button ForceFinishBtn;

    private readonly Dictionary<long, ScratchCellBase> AllCellDic = [];
    private readonly List<CellScratch> DrawPoints = [];
    private Card? CardData;
    private float Timer;
    /// <summary>
    /// The last point scratched in the current stroke, or null if the next point starts a new
    /// stroke.
    /// </summary>
    private Vector2? lastPos;

    /// <summary>
    /// 0 if the window was opened without a card.
    /// </summary>
    public long CardId => CardData?.Uuid ?? 0;

    /// <summary>Whether the pair has finished the ticket and received its prize.</summary>
    public bool IsClaimed { get; private set; }

    private static bool IsOwnTicket => FormTeamDataManager.Instance.SelfIsInTeam;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        ForceFinishBtn.Object.IsActive = false;
        EventDispatcher.Instance.AddListener<SCGameScratchClaimPush>(EventType.SubGameGameScratchClaimPush, OnClaim);
        EventDispatcher.Instance.AddListener<SCGameScratchScratchPush>(EventType.SubGameGameScratchScratchPush, OnCellDraw);
        if (arg is not Card card) return;
        CardData = card;
        SetData(card);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "rank_game_ticket_open"), ("param1", $"{card.Type}"));
    }

    /// <summary>
    /// Runs the win checks once after opening, so that winners among cells that are already
    /// uncovered are marked without further scratching.
    /// </summary>
    public override void OnShowOver()
    {
        base.OnShowOver();
        MarkWinningCells();
    }

    public void OnPointerDown(PointerEvent pointer) => lastPos = null;

    /// <summary>Scratches the ticket along the pointer's path.</summary>
    public void OnPointerHeld(PointerEvent pointer)
    {
        if (!IsOwnTicket || !Get<UIRect>()!.Contains(pointer.Position))
        {
            // Forget the last point when the pointer leaves the window. Otherwise, coming back in
            // elsewhere would scratch a straight line between the two places.
            lastPos = null;
            return;
        }
        if (lastPos is { } from)
        {
            var movement = pointer.Position - from;
            // lastPos isn't changed here, so very slow movements add up until they are longer than
            // 1.
            if (movement.Length() <= 1) return;
            // Fill the gap that a fast pointer leaves between frames. A movement of 30 gives
            // points at 13 and 26, and the call after the loop adds the end point.
            for (var distance = StrokeStep; distance < movement.Length(); distance += StrokeStep)
                Scratch(from + Vector2.Normalize(movement) * distance);
        }
        Scratch(pointer.Position);
        lastPos = pointer.Position;
    }

    /// <summary>
    /// IDs must be unique within a ticket. A second cell with the same ID would replace the first,
    /// which would then get no more scratches or win checks.
    /// </summary>
    public void RegisterCell(ScratchCellBase cell) => AllCellDic[cell.ID] = cell;

    public void OnScratch(long cellId, int x, int y)
    {
        SoundManager.Instance.Play("scratch");
        DrawPoints.Add(new CellScratch { CardCellId = cellId, Positions = new DefProto.Vector2 { X = x, Y = y } });
    }

    /// <summary>
    /// Only members of the pair report the cell, but spectators check for wins too. The check
    /// covers the whole ticket, because uncovering a winning number can make a pool cell win that
    /// was uncovered earlier.
    /// </summary>
    public void OnCellScratchOver(long cellId)
    {
        if (IsOwnTicket) GameService.Instance.OnCSGameScratchCellFinish(CardId, cellId);
        MarkWinningCells();
    }

    public void ForceFinishAll()
    {
        foreach (var cell in AllCellDic.Values) cell.RemoveCover();
        MarkWinningCells();
    }

    protected override void OnFrame()
    {
        if (!IsOwnTicket) return;
        // Once the button is visible, the cells aren't examined again. It appears when each cell
        // is either uncovered or scratched beyond AlmostDone.
        if (!ForceFinishBtn.Object.IsActive && AllCellDic.Count > 0)
            ForceFinishBtn.Object.IsActive = AllCellDic.Values.All(cell => cell.IsSeen || cell.eraseMask.fate > AlmostDone);
        Timer += World.Time.Delta;
        if (Timer < NetSyncTime) return;
        Timer = 0;
        if (DrawPoints.Count == 0) return;
        // The initializer adds the points to the message's own list, so clearing DrawPoints
        // afterwards doesn't empty the message.
        GameService.Instance.OnCSGameScratchScratch(new CSGameScratchScratch { CardId = CardId, CellScratches = { DrawPoints } });
        DrawPoints.Clear();
    }

    /// <summary>Adds the cells of the ticket to the window.</summary>
    private protected abstract void SetData(Card card);

    /// <summary>
    /// Places the copy beside its template, under the same parent.
    /// </summary>
    private protected static T CopyCell<T>(T template) where T : ScratchCellBase =>
        template.Object.CopyTo(template.Object.Parent).Get<T>()!;

    /// <summary>
    /// Covered cells don't count, even if their number matches. IsSeen is tested first, and an
    /// uncovered cell must already have its data.
    /// </summary>
    private protected static bool IsUncoveredWinner(IEnumerable<ScratchCellBase> winningCells, int number) =>
        winningCells.Any(cell => cell.IsSeen && cell.CellData!.Number == number);

    private void Scratch(Vector2 screenPoint)
    {
        // ToList chooses the cells before the first point is checked, so the loop isn't disturbed
        // if CheckPoint changes a mask or the dictionary.
        foreach (var cell in AllCellDic.Values.Where(cell => cell.eraseMask.isEnable).ToList()) cell.eraseMask.CheckPoint(screenPoint);
    }

    private void MarkWinningCells()
    {
        foreach (var cell in AllCellDic.Values) cell.CheckGainRewardState();
    }

    private void OnCellDraw(SCGameScratchScratchPush push)
    {
        foreach (var point in push.CellScratches)
            if (AllCellDic.TryGetValue(point.CardCellId, out var cell))
                cell.eraseMask.DrawByPoint((int)point.Positions.X, (int)point.Positions.Y);
    }

    private void OnClaim(SCGameScratchClaimPush push)
    {
        // Pushes for other tickets are ignored. For this one, the remaining covers are removed, so
        // spectators also see the whole ticket.
        if (push.CardId != CardId) return;
        IsClaimed = true;
        ForceFinishAll();
    }
}
