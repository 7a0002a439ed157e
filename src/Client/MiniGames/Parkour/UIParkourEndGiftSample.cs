/*
 * Feeds an invented race result to ParkourDataManager and then asks it to show the gift window,
 * with the special gift either available or locked. The tables are loaded first because the items
 * look up names and icons there.
 */
using DefProto;

namespace Gallery;

public sealed class UIParkourEndGiftSample : Sample
{
    public void ShowAfterQuickRace() => Show(isQuick: true);

    public void ShowAfterSlowRace() => Show(isQuick: false);

    private static void Show(bool isQuick)
    {
        TableManager.Instance.LoadTables();
        ParkourDataManager.Instance.OnMatchTeamFinishPush(new SCParkourFinishPush
        {
            TeamId = 1,
            NormalGiftId = 100002,
            NormalGiftPrice = 5,
            LimitGiftId = 100005,
            LimitGiftPrice = 52,
            CanLimitGift = isQuick,
        });
        ParkourDataManager.Instance.ShowParkourEndGift();
    }
}
