using DefProto;
using ActivityBtnInfo = Client.ActivityManager.ActivityBtnInfo;

namespace Client;

/// <summary>The pop-up buckets, where two play against or with each other.</summary>
public sealed partial class ParkDataManager
{
    private const int PlayersOfBucket = 2;

    private Dictionary<ParkBtnEnum, ActivityBtnInfo>? m_ParkBtnDic;

    public enum ParkBtnEnum
    {
        None = 0,
        PopUpBucketConfrontPattern = 1,
        PopUpBucketCooperationPattern = 2,
    }

    /// <summary>What the last question about a bucket game asked for.</summary>
    public int popupBucketPrice { get; set; }

    public bool SelfIsPopUpBucketFounder { get; set; }

    /// <summary>The bucket that the player sits at, or none.</summary>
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

    public void PopUpBucketConfrontPatternClick() => AskForBucketGame(ModelType.MtpopUpBucket1);

    public void PopUpBucketCooperationPatternClick() => AskForBucketGame(ModelType.MtpopUpBucket2);

    public void ShowSecondConfirmPanel(PopUpBucketState info, ModelType type)
    {
        popupBucketPrice = FindBucketPrice() ?? popupBucketPrice;
        var price = popupBucketPrice.ToString();
        var isFree = popupBucketPrice < 1;
        var mode = type == ModelType.MtpopUpBucket1 ? "对抗模式" : "协力模式";
        var start = new UIMsgSecondaryBtnItem.SecondaryItemData
        {
            BtnTxtInfo = "开始！",
            showEnum = UIMsgSecondaryBtnItem.ShowExpenditureEnum.Gold,
            ExpenditureTxtInfo = isFree ? "免费" : "X" + price,
            OnBtnClickAction = () => StartBucketGame(info, type),
        };
        var question = UIManager.Instance.ShowSecondaryConfirm(
            "", isFree ? $"是否开始{mode}？" : $"是否花费{price}金币开始{mode}？", [start], UIMsgSecondaryConfirm.ShowBtnEnum.Blue);
        // The other one may get up meanwhile, or begin by themselves.
        AutoClose.When(question, () => GetPopUpBucketPlayerId() is not { ModelType: ModelType.Mtidle, PlayerId.Count: PlayersOfBucket });
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_UI_POP, ("ui_name", type == ModelType.MtpopUpBucket1 ? "park_TPopUpBucket1" : "park_TPopUpBucket2"));
    }

    /// <summary>Asks whoever wants to get up in the middle of a game: it is over for the other one as well.</summary>
    public void AskToLeaveBucket()
    {
        // Its result is shown for a moment.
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

    /// <summary>One of the holes that are left, or -1.</summary>
    public int ParkPopUpBucketNum(List<int>? list) => list is { Count: > 0 } ? list[World.Current.Random.Next(list.Count)] : -1;

    private int? FindBucketPrice() =>
        GetFacilityPrice(FacilityType.TpopUpBucket)?.SinglePrice
            ?? TableManager.Instance.GetFacilityByID((int)FacilityType.TpopUpBucket)?.SinglePrice;

    private void AskForBucketGame(ModelType type)
    {
        if (GetPopUpBucketPlayerId() is not { } bucket) return;
        if (bucket.PlayerId.Count == PlayersOfBucket) ShowSecondConfirmPanel(bucket, type);
        else Util.ShowFlyText("当前玩家数量不足");
    }

    private void StartBucketGame(PopUpBucketState bucket, ModelType type)
    {
        if (RechargeManager.Instance.CheckCoinAndrRecharge(popupBucketPrice, "popupBucket")) return;
        GameService.Instance.OnSendCSFacilityStart(FacilityType.TpopUpBucket, bucket.Id, type, 0, 0, _ => SelfIsPopUpBucketFounder = true);
    }
}
