/*
 * Opens the ranked mode windows with made-up data, one public method per case. Most methods build
 * a server message and hand it to Open, which prepares the screen and the tables before the window
 * appears. The promotion and special gift windows are sub-windows, so their methods first open a
 * won match result and then show the sub-window. Pair supplies the two players wherever a message
 * needs them, and its uid 1 takes the role of the local player in the promotion samples.
 */
using DefProto;
using Rank = DefProto.Qualifying.Types.Rank;
using Reward = DefProto.Qualifying.Types.Reward;

namespace Gallery;

public sealed class UIRankWindowsSample : Sample
{
    /// <summary>
    /// The uid 1 of the first player must match the uid and the reward key used in
    /// OpenPromotionWindow.
    /// </summary>
    private static readonly Qualifying.Types.Player[] Pair = [
        new() { Uid = 1, Nickname = "小满", PhotoUrl = "avatar:300001" }, new() { Uid = 2, Nickname = "大熊", PhotoUrl = "avatar:300004" }
    ];

    public override double SecondsUntilPicture => 3;

    /// <summary>
    /// The start time lies 8000 ms ahead. UIRankMatchSuccess closes itself once less than 1000 ms
    /// remain, so the window stays for about 7 seconds. It also fills in the players only if there
    /// are at least two.
    /// </summary>
    public void ShowFoundMatch() => Open(UIDef.UIRankGameMatchSuccess, new SCHouseGameUpdate
    {
        GameData = new HouseGame
        {
            QualifyingParam = new()
            {
                Dan = 8,
                QualifyingEnterTimestamp = TimeUtil.GetServerTimeStampToMilliseconds() + 8000,
                QualifyingGameType = HouseGame.Types.Type.FindSomething
            }
        },
        Players =
        {
            Pair.Select(
                player => new HouseGamePlayer { User = new() { Uid = player.Uid, Nickname = player.Nickname, PhotoUrl = player.PhotoUrl } })
        },
    });

    /// <summary>
    /// Grade 8 begins at 8 * 20 = 160 points, exactly the pair's score, and grades 1 to 8 count as
    /// claimed. Card types cycle through 1 to 3, and every fifth grade from 1 on (1, 6, 11 and so
    /// on up to 31) adds a gift.
    /// </summary>
    public void ShowGrades() => Open(UIDef.UIRankMatchDanGrading, new SCGameQualifyingDan
    {
        SelfRanks = new Rank { Dan = 8, Score = 160, Players = { Pair } },
        Dans =
        {
            Enumerable.Range(1, 35).Select(
                id =>
                    new Qualifying.Types.Dan
                    {
                        Id = id, MinScore = id * 20, Claimed = id <= 8,
                        Reward = new Reward
                        {
                            Card = new() { Type = 1 + id % 3, Count = 2 },
                            PartnerReward = id % 5 == 1 ? new() { FreeGift = new() { Name = "玫瑰" } } : null
                        }
                    })
        },
    });

    /// <summary>
    /// Of the eight records, 0, 3 and 6 are losses with -4 points, and the other five are wins with
    /// 12.
    /// </summary>
    public void ShowRecords() => Open(UIDef.UIRankGameHistoryList, new SCGameQualifyingRecord
    {
        Records =
        {
            Enumerable.Range(0, 8).Select(
                i =>
                    new Qualifying.Types.Record
                    {
                        GameTypeId = 10002, Result = i % 3 == 0 ? Qualifying.Types.GamePhase.Lose : Qualifying.Types.GamePhase.Win,
                        ScoreChanged = i % 3 == 0 ? -4 : 12
                    })
        },
    });

    /// <summary>
    /// Nine places with falling scores, from 900 - 40 = 860 for the first to 900 - 360 = 540 for
    /// the last.
    /// </summary>
    public void ShowLastSeason() => Open(UIDef.UIRankMatchGameHistoryReward, new SCGameQualifyingHistory
    {
        QualifyingId = 7,
        Ranks =
        {
            Enumerable.Range(1, 9).Select(
                place => new Rank { Rank_ = place, Score = 900 - place * 40, WinCount = 60, LoseCount = 7, Dan = 30, Players = { Pair } })
        },
    });

    public void Won() => Open(UIDef.UIRankGameAccountWin, CreateMatchResult(true));

    public void Lost() => Open(UIDef.UIRankGameAccountLoss, CreateMatchResult(false));

    public void ShowLeaveQuestion() => Open(UIDef.UIRankSecondConfirm);

    public void ShowPromotion() => OpenPromotionWindow(UIDef.UIRankSeasonUpgradeCP, new Reward { Card = new() { Type = 1, Count = 2 } });

    /// <summary>
    /// A free gift with no paid gifts is the combination for which UIRankSeasonReword fills in the
    /// gift's name and value.
    /// </summary>
    public void ShowPromotionWithGift() => OpenPromotionWindow(
        UIDef.UIRankSeasonUpgradeCPAndPatner,
        new Reward { Card = new() { Type = 1, Count = 2 }, PartnerReward = new() { FreeGift = new() { Name = "玫瑰", Price = 20 } } });

    public void ShowSpecialGift()
    {
        Open(UIDef.UIRankGameAccountWin, CreateMatchResult(true));
        // The numbers must agree: 15 of 20 coins is 75 percent. Any discount other than 100 makes
        // the item show its original price and discount marks.
        var gift = new DynamicGiftGoods { Name = "玫瑰", Price = 15, OriginalPrice = 20, Discount = 75 };
        UIManager.Instance.ShowSubPopWindow(
            UIDef.UIRankSeasonUpgradePartnerSpecialGift, args: new UIRankPartnerSpecialGift.Arg(new() { PaidGifts = { gift } }, 21));
    }

    /// <summary>
    /// The first argument and the dictionary key are both 5, so the result refers to this house. A
    /// win gives 120 + 12 = 132 points and a loss 120 - 4 = 116, the same changes as in
    /// ShowRecords, and both stay below the 140 needed for the next grade.
    /// </summary>
    private static RankGameAccountData CreateMatchResult(bool isWon) => new(5, isWon, new Dictionary<long, Qualifying.Types.House>
    {
        [5] = new()
        {
            Players = { Pair }, OldScore = 120, Score = isWon ? 132 : 116, OldDan = 6, Dan = 7,
            IsCp = true, NextDan = 8, NextDanScore = 140,
            NextDanReward = { [DataManager.Instance.uid] = new Reward { Card = new() { Type = 1, Count = 2 } } }
        },
    });

    private static void OpenPromotionWindow(string windowPath, Reward reward)
    {
        Open(UIDef.UIRankGameAccountWin, CreateMatchResult(true));
        // Must come before the sub-window opens, because UIRankSeasonReword finds the house and
        // the reward by the local uid. The new uid stays in DataManager afterwards.
        DataManager.Instance.uid = 1;
        UIManager.Instance.ShowSubPopWindow(
            windowPath,
            args: new SCRoomQualifyingGamePush
            {
                Houses = { [5] = new() { Players = { Pair }, OldDan = 5, Dan = 6, Reward = { [1] = reward } } }
            });
    }

    private static void Open(string path, object? arg = null)
    {
        World.Current.Surface.IsPortrait = true;
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(path, args: arg);
    }
}
