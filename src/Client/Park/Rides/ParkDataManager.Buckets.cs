using DefProto;
using ActivityBtnInfo = Client.ActivityManager.ActivityBtnInfo;

namespace Client;

/// <summary>The pop-up buckets: barrels in the park where two players play against or with each other.</summary>
public sealed partial class ParkDataManager
{
    private const int PlayersPerBucket = 2;

    private Dictionary<ParkBtnEnum, ActivityBtnInfo>? m_ParkBtnDic;

    public enum ParkBtnEnum
    {
        None = 0,
        PopUpBucketConfrontPattern = 1,
        PopUpBucketCooperationPattern = 2,
    }

    /// <summary>The price of a bucket game in coins, as last shown to the player.</summary>
    public int popupBucketPrice { get; set; }

    public bool SelfIsPopUpBucketFounder { get; set; }

    /// <summary>Returns the state of the bucket at which the local player is sitting, or null if there is none.</summary>
    public PopUpBucketState? GetPopUpBucketPlayerId() =>
        GameManager.Instance.selfPlayer?.playerData.uid is { } uid
            ? PopUpBucketStates.Values.FirstOrDefault(bucket => bucket.PlayerId.Values.Contains(uid))
            : null;

    public void InitPopUpBucketBtnsInfo() => m_ParkBtnDic ??= new Dictionary<ParkBtnEnum, ActivityBtnInfo>
    {
        [ParkBtnEnum.PopUpBucketConfrontPattern] = new("UI/Common/Textures/img_icon_combat", PopUpBucketConfrontPatternClick, "对抗"),
        [ParkBtnEnum.PopUpBucketCooperationPattern] = new("UI/Common/Textures/img_icon_unite", PopUpBucketCooperationPatternClick, "协力"),
    };

    public List<ActivityBtnInfo> GetPopUpBucketBtnInfos()
    {
        InitPopUpBucketBtnsInfo();
        return [m_ParkBtnDic![ParkBtnEnum.PopUpBucketConfrontPattern], m_ParkBtnDic[ParkBtnEnum.PopUpBucketCooperationPattern]];
    }

    public void PopUpBucketConfrontPatternClick() => AskToStartBucketGame(ModelType.MtpopUpBucket1);

    public void PopUpBucketCooperationPatternClick() => AskToStartBucketGame(ModelType.MtpopUpBucket2);

    public void ShowSecondConfirmPanel(PopUpBucketState bucket, ModelType gameMode)
    {
        popupBucketPrice = FindBucketPrice() ?? popupBucketPrice;
        var price = popupBucketPrice.ToString();
        var isFree = popupBucketPrice < 1;
        var mode = gameMode == ModelType.MtpopUpBucket1 ? "对抗模式" : "协力模式";
        var start = new UIMsgSecondaryBtnItem.SecondaryItemData
        {
            BtnTxtInfo = "开始！",
            showEnum = UIMsgSecondaryBtnItem.ShowExpenditureEnum.Gold,
            ExpenditureTxtInfo = isFree ? "免费" : "X" + price,
            OnBtnClickAction = () => StartBucketGame(bucket, gameMode),
        };
        var question = UIManager.Instance.ShowSecondaryConfirm(
            "", isFree ? $"是否开始{mode}？" : $"是否花费{price}金币开始{mode}？", [start], UIMsgSecondaryConfirm.ShowBtnEnum.Blue);
        // Close the question if the other player leaves the bucket, or starts the game first.
        AutoClose.When(question, () => GetPopUpBucketPlayerId() is not { ModelType: ModelType.Mtidle, PlayerId.Count: PlayersPerBucket });
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_POP,
            ("ui_name", gameMode == ModelType.MtpopUpBucket1 ? "park_TPopUpBucket1" : "park_TPopUpBucket2"));
    }

    /// <summary>Asks the player to confirm that they want to leave, because the game would end for the other player, too.</summary>
    public void AskToLeaveBucket()
    {
        // Don't ask if the game is over, and only its result is still on the screen.
        if (IsOver()) return;
        var question = UIManager.Instance.ShowSecondaryConfirm("", "这一局还没玩完，现在就走吗？",
        [
            new() { BtnTxtInfo = "留下" },
            new()
            {
                BtnTxtInfo = "离开",
                OnBtnClickAction = () => GameService.Instance.OnSendCSFacilityExit(FacilityType.TpopUpBucket, CurrentBuildingId),
            },
        ], UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue);
        AutoClose.When(question, IsOver);

        bool IsOver() => GetPopUpBucketPlayerId() is not { ModelType: not ModelType.Mtidle, Result: null };
    }

    public int GetPopupBucketPrice() => FindBucketPrice() ?? 0;

    /// <summary>Returns a random hole from the list of free ones, or -1 if none is left.</summary>
    public int ParkPopUpBucketNum(List<int>? freeHoles) =>
        freeHoles is { Count: > 0 } ? freeHoles[World.Current.Random.Next(freeHoles.Count)] : -1;

    private int? FindBucketPrice() =>
        GetFacilityPrice(FacilityType.TpopUpBucket)?.SinglePrice
            ?? TableManager.Instance.GetFacilityByID((int)FacilityType.TpopUpBucket)?.SinglePrice;

    private void AskToStartBucketGame(ModelType gameMode)
    {
        if (GetPopUpBucketPlayerId() is not { } bucket) return;
        if (bucket.PlayerId.Count == PlayersPerBucket) ShowSecondConfirmPanel(bucket, gameMode);
        else Util.ShowFlyText("当前玩家数量不足");
    }

    private void StartBucketGame(PopUpBucketState bucket, ModelType gameMode)
    {
        if (RechargeManager.Instance.CheckCoinAndrRecharge(popupBucketPrice, "popupBucket")) return;
        GameService.Instance.OnSendCSFacilityStart(
            FacilityType.TpopUpBucket, bucket.Id, gameMode, 0, 0, _ => SelfIsPopUpBucketFounder = true);
    }
}
