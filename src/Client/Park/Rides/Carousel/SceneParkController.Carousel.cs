namespace Client;

public sealed partial class SceneParkController
{
    private int carouselPrice;

    public ParkCarousel? Carousel => field.IsAlive() ? field : field = World.Current.FindFirst<ParkCarousel>();

    public bool IsPlayingCarousel => Carousel is { IsSelfPlaying: true };

    public static string carouselName => FacilityTypeToName(FacilityType.Tcarousel);

    [Zone("ParkCarouselCollider")]
    public void QueryPlayCarousel(SelfPlayer selfPlayer, Collider zone)
    {
        if (Carousel is not { IsSelfPlaying: false } carousel) return;
        if (!selfPlayer.CheckSelfCanInteractable())
        {
            carousel.PushPlayerOut(selfPlayer);
            return;
        }
        if (carousel.HorseSlotFull())
        {
            RefuseFull(carousel, selfPlayer);
            return;
        }
        selfPlayer.Freeze();
        carouselPrice = FindPrices(FacilityType.Tcarousel, carouselPrice).Single;
        AskToRide(
            FacilityType.Tcarousel, $"您是否想要乘坐{carouselName}？", () => Refuse(carousel, selfPlayer),
            Offer("出发！", "x", carouselPrice, "carousel", () => Refuse(carousel, selfPlayer), () => PlayCarousel(selfPlayer)));
    }

    public void PlayCarousel(SelfPlayer selfPlayer)
    {
        if (Carousel is not { } carousel) return;
        var horse = carousel.GetUnusedHorseId();
        if (horse < 0)
        {
            RefuseFull(carousel, selfPlayer);
            return;
        }
        GameService.Instance.OnSendCSFacilityStart(
            FacilityType.Tcarousel, carousel.MachineID, ModelType.Mtidle, 0, horse,
            _ =>
            {
                carousel.SelfPlayerEnterCarousel(horse);
                Util.ShowFlyText("想下来时，走一步就行", 4);
                TrackPlay(FacilityType.Tcarousel, carouselPrice);
            },
            (_, _) => Refuse(carousel, selfPlayer));
    }

    /// <summary>Asks whether the player wants to get off.</summary>
    public void QueryQuitPlayCarousel(SelfPlayer selfPlayer, Action<bool> onConfirm) => UIManager.Instance.ShowSecondaryConfirm(
        "", $"您是否想要离开{carouselName}？",
        [new UIMsgSecondaryBtnItem.SecondaryItemData
        {
            BtnTxtInfo = "确定",
            OnBtnClickAction = () =>
            {
                onConfirm(true);
                SelfLeaveCarousel();
            },
        }],
        UIMsgSecondaryConfirm.ShowBtnEnum.Blue, () => onConfirm(false));

    public void SelfLeaveCarousel()
    {
        if (Carousel is { } carousel)
            GameService.Instance.OnSendCSFacilityExit(FacilityType.Tcarousel, carousel.MachineID, _ => carousel.SelfPlayerExitCarousel());
    }

    private static void RefuseFull(ParkCarousel carousel, SelfPlayer selfPlayer)
    {
        Refuse(carousel, selfPlayer);
        Util.ShowFlyText($"当前{carouselName}上的乘客已满");
    }

    private static void Refuse(ParkCarousel carousel, SelfPlayer selfPlayer)
    {
        carousel.PushPlayerOut(selfPlayer);
        selfPlayer.UnFreeze();
    }
}
