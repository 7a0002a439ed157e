/*
 * Takes the local player from the carousel's zone onto a horse and off again. QueryPlayCarousel
 * checks that they may ride and that a horse is free, then asks them and offers the price;
 * PlayCarousel chooses a horse and sends the request. ParkCarousel seats or releases them only
 * when the server has answered. A player who declines or is refused is pushed out of the zone.
 */
namespace Client;

public sealed partial class SceneParkController
{
    /// <summary>
    /// Kept from the question until the ride starts, when TrackPlay reports it.
    /// </summary>
    private int carouselPrice;

    /// <summary>
    /// The found carousel is kept while it is alive. After a scene change, or if none was found,
    /// the next read searches again.
    /// </summary>
    public ParkCarousel? Carousel => field.IsAlive() ? field : field = World.Current.FindFirst<ParkCarousel>();

    public bool IsPlayingCarousel => Carousel is { IsSelfPlaying: true };

    public static string carouselName => FacilityTypeToName(FacilityType.Tcarousel);

    [Zone("ParkCarouselCollider")]
    public void QueryPlayCarousel(SelfPlayer selfPlayer, Collider zone)
    {
        if (Carousel is not { } carousel) return;
        if (!selfPlayer.CheckSelfCanInteractable())
        {
            carousel.PushPlayerOut(selfPlayer);
            return;
        }
        // Checked before the question, and again in PlayCarousel, because the last horse can be
        // taken while the question is open.
        if (carousel.HorseSlotFull())
        {
            TurnAwayFromFullRide(carousel, selfPlayer);
            return;
        }
        carouselPrice = FindPrices(FacilityType.Tcarousel, carouselPrice).Single;
        AskToRide(
            FacilityType.Tcarousel, $"您是否想要乘坐{carouselName}？", () => carousel.PushPlayerOut(selfPlayer),
            CreatePaidChoice(
                "出发！", "x", carouselPrice, "carousel", () => carousel.PushPlayerOut(selfPlayer), () => PlayCarousel(selfPlayer)));
    }

    public void PlayCarousel(SelfPlayer selfPlayer)
    {
        if (Carousel is not { } carousel) return;
        var horse = carousel.GetUnusedHorseId();
        if (horse < 0)
        {
            TurnAwayFromFullRide(carousel, selfPlayer);
            return;
        }
        GameService.Instance.OnSendCSFacilityStart(
            FacilityType.Tcarousel, carousel.MachineID, ModelType.Mtidle, 0, horse,
            _ =>
            {
                // Does nothing if a push has already seated the player before this reply.
                carousel.SelfPlayerEnterCarousel(horse);
                Util.ShowFlyText("想下来的时候，往外走一步就行", 4);
                TrackPlay(FacilityType.Tcarousel, carouselPrice);
            },
            (code, _) =>
            {
                // Another player may just have taken the last horse.
                if (code == AllSeatsTakenCode) TurnAwayFromFullRide(carousel, selfPlayer);
                else carousel.PushPlayerOut(selfPlayer);
            });
    }

    /// <summary>Asks whether the player wants to get off the carousel.</summary>
    /// <param name="onLeft">Runs after they have got off.</param>
    public static UIMsgSecondaryConfirm? QueryQuitPlayCarousel(Action? onLeft = null) => UIManager.Instance.ShowSecondaryConfirm(
        "", $"您是否想要离开{carouselName}？", [new() { BtnTxtInfo = "确定", OnBtnClickAction = () => SelfLeaveCarousel(onLeft) }],
        UIMsgSecondaryConfirm.ShowBtnEnum.Blue);

    public static void SelfLeaveCarousel(Action? onLeft = null)
    {
        // Without a carousel in the current scene, no request is sent and onLeft doesn't run.
        if (SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.Carousel is not { } carousel) return;
        GameService.Instance.OnSendCSFacilityExit(FacilityType.Tcarousel, carousel.MachineID, _ =>
        {
            // Runs only on the server's reply, and before onLeft, so that a walk continued there
            // starts from beside the carousel.
            carousel.SelfPlayerExitCarousel();
            onLeft?.Invoke();
        });
    }

    private static void TurnAwayFromFullRide(ParkCarousel carousel, SelfPlayer selfPlayer)
    {
        carousel.PushPlayerOut(selfPlayer);
        Util.ShowFlyText($"当前{carouselName}上的乘客已满");
    }
}
