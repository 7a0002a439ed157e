/*
 * Wraps each request in a method that builds its message and passes it to Ask with a route name
 * and two optional callbacks. The route, the request type and the reply type belong together, so a
 * change to one usually needs a change to the others. Values are sent as given: nothing here
 * checks ids, counts or page numbers, so callers must do that.
 */
using DefProto;

namespace GameServer;

/// <summary>Sends requests about ranked mode and its scratch tickets.</summary>
public sealed partial class GameService
{
    public void OnCSGameQualifyingInfo(Action<SCGameQualifyingInfo>? succ = null, Action<string, string>? err = null) =>
        Ask("game.qualifying.info", new CSGameQualifyingInfo(), succ, err);

    /// <summary>
    /// The partner's id travels as OtherUid, as it does in the history and grade requests.
    /// </summary>
    public void OnCSGameQualifyingRecord(
        long partnerUid, Action<SCGameQualifyingRecord>? succ = null, Action<string, string>? err = null) =>
        Ask("game.qualifying.record", new CSGameQualifyingRecord { OtherUid = partnerUid }, succ, err);

    public void OnCSGameQualifyingHistory(
        long partnerUid, Action<SCGameQualifyingHistory>? succ = null, Action<string, string>? err = null) =>
        Ask("game.qualifying.history", new CSGameQualifyingHistory { OtherUid = partnerUid }, succ, err);

    public void OnCSGameQualifyingDan(long partnerUid, Action<SCGameQualifyingDan>? succ = null, Action<string, string>? err = null) =>
        Ask("game.qualifying.dan", new CSGameQualifyingDan { OtherUid = partnerUid }, succ, err);

    /// <summary>
    /// One gift can refer to several records. The initializer adds the ids to the message's own
    /// list instead of replacing it, so the sequence is read while the request is built.
    /// </summary>
    public void SendFennikGiftToPartner(
        IEnumerable<long> recordId, long targetUid, string targetAccount, int dan, int giftId, int giftCount,
        Action<SCFennikSendGift>? succ = null, Action<string, string>? err = null) =>
        Ask(
            "user.fennik.sendGift",
            new CSFennikSendGift
            {
                RecordId = { recordId }, TargetUid = targetUid, TargetAccount = targetAccount, Dan = dan, GiftId = giftId,
                GiftCount = giftCount
            },
            succ, err);

    /// <summary>
    /// Takes a finished message, unlike SendFennikGiftToPartner, so the caller must fill in all its
    /// fields.
    /// </summary>
    public void SendQualifyingGiftToPartner(
        CSQualifyingSendGift gift, Action<SCQualifyingSendGift>? succ = null, Action<string, string>? err = null) =>
        Ask("user.qualifying.sendgift", gift, succ, err);

    public void OnCSGameScratchCardsInfo(Action<SCGameScratchCardsInfo>? succ = null, Action<string, string>? err = null) =>
        Ask("game.scratch.cardsInfo", new CSGameScratchCardsInfo(), succ, err);

    /// <summary>
    /// The two flags are independent and are sent unchanged, so the caller must choose a
    /// combination that makes sense. The card type is sent along in either case.
    /// </summary>
    public void OnCSGameScratchCardsBag(
        bool isOpen, bool isClose, int cardType, Action<SCGameScratchCardsBag>? succ = null, Action<string, string>? err = null) =>
        Ask(
            "game.scratch.cardsBag", new CSGameScratchCardsBag { IsOpen = isOpen, IsClose = isClose, SelectedCardType = cardType }, succ,
            err);

    public void OnCSGameScratchCard(
        CSGameScratchCard message, Action<SCGameScratchCard>? succ = null, Action<string, string>? err = null) =>
        Ask("game.scratch.card", message, succ, err);

    /// <summary>
    /// Uses a different route and request from OnCSGameScratchCard but gets the same reply type, so
    /// one handler can serve both.
    /// </summary>
    public void OnCSGameScratchScratch(
        CSGameScratchScratch message, Action<SCGameScratchCard>? succ = null, Action<string, string>? err = null) =>
        Ask("game.scratch.scratch", message, succ, err);

    /// <summary>
    /// Names the cell by both its card and its own id.
    /// </summary>
    public void OnCSGameScratchCellFinish(
        long cardId, long cellId, Action<SCGameScratchCellFinish>? succ = null, Action<string, string>? err = null) =>
        Ask("game.scratch.cellFinish", new CSGameScratchCellFinish { CardId = cardId, CellId = cellId }, succ, err);

    /// <summary>
    /// Fetches one page at a time, so a longer list needs repeated calls with the same
    /// countPerPage.
    /// </summary>
    public void GetScratchRecord(
        int page, int countPerPage, Action<SCGameScratchRecords>? succ = null, Action<string, string>? err = null) =>
        Ask("game.scratch.records", new CSGameScratchRecords { PageNum = page, NumPerPage = countPerPage }, succ, err);
}
