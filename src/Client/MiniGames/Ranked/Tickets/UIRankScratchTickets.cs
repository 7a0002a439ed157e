/*
 * Shows how many tickets of each type the pair has, lets the player open one, and scrolls through
 * recent prizes. Bag pushes replace _cardsData and refresh the counts. Prize records are loaded
 * page by page into AllRecords, and OnFrame asks for more as the list nears their end. A claimed
 * ticket leaves the bag, and a large enough prize is added to the records at once.
 */
using DefProto;
using CardRecord = DefProto.Scratch.Types.CardRecord;

namespace Client;

/// <summary>A window with the pair's scratch tickets, and a list of prizes that pairs have won recently.</summary>
public sealed class UIRankScratchTickets : UIPopWindow<SCGameScratchCardsBagPush>
{
    private const int countPerPage = 10;
    /// <summary>
    /// Until there are this many records, the list stays hidden and the text for an empty list is
    /// shown.
    /// </summary>
    private const int FewestRecords = 6;
    private const float _scrollSpeed = 46;

    /// <summary>How many times the entries are repeated, so that the scrolling list seems endless.</summary>
    private const int RepeatCount = 50;

    /// <summary>The buttons for choosing a ticket of class C, B or A.</summary>
    public Toggle[] _selectToggleArray = [];
    public Text[] _toggleTxtArray = [];
    public SceneObject _noWinningTxtObj;
    public LongList _loopList;

    /// <summary>
    /// The loaded pages in order, with newly claimed prizes inserted between them.
    /// </summary>
    private readonly List<CardRecord> AllRecords = [];
    private SCGameScratchCardsBagPush _cardsData = new();
    private int curPage;
    private bool isRequestingRecord;
    private bool stopRequestRecord;

    /// <summary>
    /// The list's visibility doubles as the state: it becomes active in ShowRecentPrizes, and
    /// OnFrame neither scrolls nor loads before that.
    /// </summary>
    private bool IsListRunning => _loopList.Object.IsActive;

    protected override void OnOpened(SCGameScratchCardsBagPush? arg)
    {
        if (arg is { } bag) OnSCGameScratchCardsBagPush(bag);
        _noWinningTxtObj.IsActive = true;
        _loopList.Object.IsActive = false;
        _loopList.View.IsLocked = true;
        RequestScratchRecord();
        EventDispatcher.Instance.AddListener<SCGameScratchCardsBagPush>(EventType.SubGameScratchCardsBagPush, OnSCGameScratchCardsBagPush);
        EventDispatcher.Instance.AddListener<SCGameScratchClaimPush>(EventType.SubGameGameScratchClaimPush, OnClaim);
    }

    public void OnClickUse()
    {
        // Ticket types start at 1, so toggle 0 stands for type 1. If no toggle is on, FindIndex
        // returns -1 and the type becomes 0.
        var type = Array.FindIndex(_selectToggleArray, toggle => toggle.IsOn) + 1;
        if (type == 0) Util.ShowFlyText("请选择CP奖券");
        else if (_cardsData.Cards.FirstOrDefault(card => card.Type == type) is { } card)
            GameService.Instance.OnCSGameScratchCard(new CSGameScratchCard { CardId = card.Uuid, IsOpen = true });
        else Util.ShowFlyText(RankRewards.GetTicketName(type) + "数量为0");
    }

    public void OnClickProbability() =>
        GameService.Instance.OnCSGameScratchCardsInfo(
            reply => UIManager.Instance.ShowSubPopWindow(UIDef.UIRankScratchTicketsProbability, args: reply));

    /// <summary>Scrolls the list by itself. After the last row, it starts again at the top.</summary>
    protected override void OnFrame()
    {
        if (!IsListRunning) return;
        var view = _loopList.View;
        view.Scrolled = view.Scrolled >= view.Most ? 0 : view.Scrolled + _scrollSpeed * World.Time.Delta;
        // Load the next page when the last row is within five of the end of the records. With 10
        // records, this begins at row 5.
        if (!stopRequestRecord && _loopList.Rows.Keys.LastOrDefault() >= AllRecords.Count - 5) RequestScratchRecord();
    }

    private void UpdateCardCount()
    {
        for (var i = 0; i < _toggleTxtArray.Length; i++)
            _toggleTxtArray[i].Value = $"X{_cardsData.Cards.Count(card => card.Type == i + 1)}";
        // If the player hasn't chosen a ticket yet, select the highest class that they have.
        if (_cardsData.Cards.Count > 0 && !Array.Exists(_selectToggleArray, toggle => toggle.IsOn))
            _selectToggleArray[_cardsData.Cards.Max(card => card.Type) - 1].IsOn = true;
    }

    private void RequestScratchRecord()
    {
        // OnFrame may ask again in each frame while a reply is pending. Without this check, the
        // same page would be requested and added several times.
        if (isRequestingRecord) return;
        isRequestingRecord = true;
        GameService.Instance.GetScratchRecord(curPage, countPerPage, reply =>
        {
            // Both replies clear the flag, but only a successful one advances curPage, so a failed
            // page can be requested again. An empty page stops further requests from OnFrame.
            isRequestingRecord = false;
            // The window may have been closed before the reply arrived.
            if (!IsAlive) return;
            curPage++;
            stopRequestRecord = reply.Records.Count == 0;
            AllRecords.AddRange(reply.Records);
            if (AllRecords.Count >= FewestRecords) ShowRecentPrizes();
        }, (_, _) => isRequestingRecord = false);
    }

    private void ShowRecentPrizes()
    {
        _noWinningTxtObj.IsActive = false;
        _loopList.Object.IsActive = true;
        // Ten records give 500 rows, and row 23 shows record 3. The total depends on the number of
        // records, so Show must be called again whenever records are added.
        _loopList.Show(
            AllRecords.Count * RepeatCount, (row, index) =>
                row.Get<UIRankScratchTicketItem>()!.SetData(AllRecords[index % AllRecords.Count]),
            keepsPlace: true);
    }

    private void OnSCGameScratchCardsBagPush(SCGameScratchCardsBagPush push)
    {
        _cardsData = push;
        UpdateCardCount();
    }

    private void OnClaim(SCGameScratchClaimPush push)
    {
        // Claims for tickets that aren't in this bag are ignored.
        if (_cardsData.Cards.FirstOrDefault(card => card.Uuid == push.CardId) is not { } card) return;
        // Without a configured threshold, the minimum is 0 and each prize is listed.
        if (push.GiftCoins >= (ulong)(TableManager.Instance.GetQualifying_ConfigList()?.FirstOrDefault()?.RecordMinThreshold ?? 0))
        {
            var names = FormTeamDataManager.Instance.GetHouseGameData()?.Players.Select(player => player.User.Nickname).ToList() ?? [];
            while (names.Count < 2) names.Add("");
            // Insert the record where the row after the last one will show it. With 10 records and
            // last row 14, the index is 15 % 11 = 4, and row 15 then shows record 4 of 11. The
            // remainder also keeps the index within the list, even when it is empty.
            AllRecords.Insert(
                (_loopList.Rows.Keys.LastOrDefault() + 1) % (AllRecords.Count + 1),
                new CardRecord { CardType = card.Type, Coins = push.GiftCoins, PlayerName = { names } });
            if (IsListRunning) ShowRecentPrizes();
        }
        // Removed last, because the new record still needs the card's type. This changes the
        // stored push itself, so the counts must be refreshed afterwards.
        _cardsData.Cards.Remove(card);
        UpdateCardCount();
    }
}
