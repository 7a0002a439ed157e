/*
 * Turns each state message from the server into the effects the local player sees and hears.
 * SCBombCatInfoPush is the entry point: it stores the new state, decides whether a round begins,
 * goes on or ends, and then handles a drawn or played card. The helpers read BombCatInfoData,
 * which therefore has to be replaced before they run. Windows that open after a delay check the
 * state again when the delay is over, because newer messages may have arrived by then.
 */
using DefProto;
using CardType = DefProto.BombCat.Types.CardType;
using Phase = DefProto.BombCat.Types.Phase;
using Result = DefProto.BombCat.Types.Player.Types.Result;

namespace Client;

/// <summary>Reacts to the server's messages in Bomb Cat with sounds, texts and windows.</summary>
public sealed partial class SubGameBombCat
{
    private const float NoticeTime = 3;
    private const int BombDelay = 400;
    private const int PutBackDelay = 1000;

    private UIPopWindow? _BombCatPopWindow;
    private UIPopWindow? _BombCatSetCardPositionWindow;
    /// <summary>
    /// The current player from the previous message, kept so that a change of turn can be noticed.
    /// BeginRound sets it to 0, so the first turn of a round counts as a change too.
    /// </summary>
    private long _CurrentPlayerUid;
    /// <summary>
    /// Id of the last played card whose own sound was started, so that a repeated message about
    /// that card doesn't start the sound again.
    /// </summary>
    private long _RecordCurrentCardId;

    /// <summary>Whether the player has drawn a bomb that they must defuse or put back into the deck.</summary>
    private bool HoldsBomb =>
        BombCatInfoData?.Phase == Phase.Running
            && GetPlayerInfo(OwnUid)?.Cards.Values.Any(card => card.Type == CardType.CtBomb) == true;

    private static void Close(UIPopWindow? window)
    {
        if (window.IsAlive()) window.Close();
    }

    private void SCBombCatInfoPush(SCBombCatInfoPush push)
    {
        var before = BombCatInfoData;
        // A round begins with the very first message, whatever its phase, or when the phase goes
        // from Settle to Running.
        var begins = before is null || (before.Phase == Phase.Settle && push.Phase == Phase.Running);
        // Store the state before the calls below, because IsSpectator, GetPlayerInfo and the
        // table's listeners read it from here.
        BombCatInfoData = push;
        if (begins) BeginRound(push);
        else UpdateRound(before!, push);
        // A first message that is already in Settle has no earlier phase to compare with. Passing
        // Unknown makes it count as the end of a round, so EndRound still runs.
        if (HasRoundEnded(begins ? Phase.Unknown : before!.Phase, push.Phase)) EndRound(push);
        if (push.CurrentPlayerUid != _CurrentPlayerUid && push.CurrentPlayerUid == OwnUid) PlaySound("Prompt.mp3");
        _CurrentPlayerUid = push.CurrentPlayerUid;
        foreach (var card in push.Players.Values.SelectMany(player => player.Cards.Values)) RememberCard(card);
        if (push.Draw?.DrawPlayerUid == OwnUid) OnOwnCardDrawn(push);
        if (push.Play is { } play) OnCardPlayed(play);
        if (_BombCatPopWindow.IsAlive())
        {
            // A player who holds a bomb wins if everyone else leaves. Close the bomb window without an explosion then.
            var result = GetPlayerInfo(OwnUid)?.Result;
            if (result == Result.Rwin) Close(_BombCatPopWindow);
            // The result stays Rlose in later messages, so this can be called repeatedly. The
            // window ignores the repeats.
            if (result == Result.Rlose) (_BombCatPopWindow as SubGameBombCatBomb)?.SetExplosionObjState(true);
        }
        RememberCard(push.DiscardLastCard);
        // The window for choosing the bomb's place may stay open only while it is still the
        // player's turn in a running round and the message holds a played card but no Action. In
        // other cases it is closed.
        var isPuttingBack = push.CurrentPlayerUid == OwnUid && push.Phase != Phase.Settle && push.Play is not null && push.Action is null;
        if (!isPuttingBack) Close(_BombCatSetCardPositionWindow);
    }

    private void BeginRound(SCBombCatInfoPush push)
    {
        // Seat the players before dispatching the event, because the table places its cats from
        // PlayerList when it hears the event.
        SetPlayerList(push);
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameBombCatStart);
        _RecordCurrentCardId = _CurrentPlayerUid = 0;
        _CardTypeDic.Clear();
        ResetGiftChoices();
        FormTeamDataManager.Instance.TrackPointGameStart();
    }

    private void UpdateRound(SCBombCatInfoPush previous, SCBombCatInfoPush push)
    {
        if (previous.RotationDirection != push.RotationDirection) UIManager.Instance.ShowSubPopWindow(UIDef.SubGameBombCatSteering);
        // Replace the entries in place, so that the seat order from the start of the round is
        // kept. A player who is missing from the message keeps their last known entry.
        for (var i = 0; i < PlayerList.Count; i++) PlayerList[i] = push.Players.GetValueOrDefault(PlayerList[i].Uid) ?? PlayerList[i];
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameBombCatDataUpdate, push);
    }

    private void EndRound(SCBombCatInfoPush push)
    {
        if (IsSpectator)
        {
            UIManager.Instance.OpenPopWindow(UIDef.SubGameBombCatEndSpectator);
            return;
        }
        // Gifts still on show at this moment belong to the round. UpdateEndGiftWindow compares the
        // gift count with this number, so they don't close the window that opens below.
        lateGifts = Gifts!.Count;
        After(EndGiftDelay, () => OpenEndGiftWindow(isFirstTime: true));
        // The lookup can't miss, because IsSpectator has already ruled out that the local player
        // is absent from the players.
        var result = push.Players[OwnUid].Result;
        if (result == Result.Rplaying) return;
        SoundManager.Instance.Play(result == Result.Rwin ? "won" : "lost");
        FormTeamDataManager.Instance.TrackPointGameResult(
            result == Result.Rwin ? FormTeamDataManager.ResultEnum.Win : FormTeamDataManager.ResultEnum.Lost, -1);
    }

    private void OnOwnCardDrawn(SCBombCatInfoPush push)
    {
        RememberCard(push.Draw.Card);
        if (push.Draw.Card?.Type != CardType.CtBomb) return;
        // This is the hand from the message that reported the draw. The bomb window looks for a
        // defuse card in it.
        var hand = push.Players[OwnUid].Cards;
        // The bomb may have exploded during the delay, so check again.
        After(BombDelay, () =>
        {
            if (HoldsBomb) UIManager.Instance.OpenPopWindow(UIDef.SubGameBombCatBomb, window => _BombCatPopWindow = window, hand);
        });
    }

    private void OnCardPlayed(SCBombCatInfoPush.Types.OperationPlay play)
    {
        var type = GetCardType(play.CardId);
        // An unseen card has the type CtIdle. If the table has no row for a type, the card's own
        // sound and the message to the player are left out.
        var row = TableManager.Instance.GetBombCatCardInfoByID((int)type);
        if (play.CardId != _RecordCurrentCardId)
        {
            _RecordCurrentCardId = play.CardId;
            if (row?.Audio is { } sound) SoundManager.Instance.PlayEffectMusic(sound);
        }
        PlaySound("PlayingCards.mp3");
        if (play.PlayPlayerUid == OwnUid) OnOwnCardPlayed(play, type);
        else if (row is not null && play.TargetPlayerUid != 0) ShowPlayMessage(play, type, row.Name ?? "");
        switch (type)
        {
            case CardType.CtDetect:
                UIManager.Instance.ShowSubPopWindow(
                    UIDef.SubGameBombCatRadar,
                    args: new SubGameBombCatRadar.BombCatRadarData(play.DrawDeckIndex + 1, play.PlayPlayerUid == OwnUid));
                break;
            case CardType.CtForce or CardType.CtForce2: PlaySound("Throw.wav"); break;
            case CardType.CtSkip: PlaySound("Skip.mp3"); break;
            case CardType.CtExchange: UIManager.Instance.ShowSubPopWindow(UIDef.SubGameBombCatExchange); break;
        }
    }

    private void OnOwnCardPlayed(SCBombCatInfoPush.Types.OperationPlay play, CardType type)
    {
        if (type == CardType.CtSee) UIManager.Instance.OpenPopWindow(UIDef.SubGameBombCatShowCard, args: play.Cards);
        if (type != CardType.CtDefuse) return;
        // The wait leaves the bomb window open for a while after the defuse card was played. It is
        // closed before the window for the bomb's new place opens, and that one opens only if the
        // player still holds the bomb.
        After(PutBackDelay, () =>
        {
            Close(_BombCatPopWindow);
            if (HoldsBomb)
                UIManager.Instance.OpenPopWindow(UIDef.SubGameBombCatSetCardPosition, window => _BombCatSetCardPositionWindow = window);
        });
    }

    /// <summary>Shows a message when another player uses a card against someone.</summary>
    private void ShowPlayMessage(SCBombCatInfoPush.Types.OperationPlay play, CardType type, string cardName)
    {
        var player = GetPlayerName(play.PlayPlayerUid);
        // There are three cases: a card against a third player names both players, CtKnock tells
        // the local player that they lost a card, and other cards against them are named. CtRob
        // against the local player shows no text here.
        if (play.TargetPlayerUid != OwnUid) Util.ShowFlyText($"{player}对{GetPlayerName(play.TargetPlayerUid)}使用了{cardName}", NoticeTime);
        else if (type == CardType.CtKnock) Util.ShowFlyText($"您被{player}打落一张手牌");
        else if (type != CardType.CtRob) Util.ShowFlyText($"{player}对你使用了{cardName}", NoticeTime);
    }
}
