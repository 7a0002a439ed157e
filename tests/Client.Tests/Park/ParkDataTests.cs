/*
 * Checks how ParkDataManager turns incoming updates into the state of the guide book and of the
 * airdrop planes. Both tests join one player to a fresh TestPark and do their work inside Do,
 * feeding hand-made messages straight to the manager. The steps of a test build on each other,
 * since an update is judged against the state that the previous one left behind.
 */
using DefProto;

namespace Client.Tests.Park;

public sealed class ParkDataTests
{
    [Fact]
    public void Guide_book_marks_new_pages_and_available_rewards()
    {
        using var park = new TestPark();
        park.Join("anna").Do(() =>
        {
            var data = ParkDataManager.Instance;
            data.PrepareParkGuide();
            data.UpdateParkGuideData(new ParkGuide.Types.Info
            {
                ParkGuideMaxId = { [1] = 5, [2] = 4 },
                Clauses =
                {
                    [901] = new ParkGuideClause { GuideId = 901, Type = ParkGuideType.PgtFacility, Sort = 1 },
                    [902] = new ParkGuideClause { GuideId = 902, Type = ParkGuideType.PgtActivity, Sort = 3 },
                    [903] = new ParkGuideClause { GuideId = 903, Type = ParkGuideType.PgtActivity, Sort = 2 },
                },
                Tasks = { [1] = new ParkGuideTask { TaskId = 1, Progress = 2, Complete = 3 } },
            });
            // Activities come before facilities, and Sort decides only within a type: 903 (2), 902
            // (3), then 901, although its Sort of 1 is the lowest.
            Assert.Equal([903, 902, 901], data.ParkGuideInfoList.Select(clause => clause.GuideId));
            Assert.Equal(ParkGuideType.PgtActivity, data.ParkGuideTip);
            Assert.False(data.ParkGuideCanGetReward);

            data.UpdatelocalParkGuideMaxId();
            Assert.Equal(4, DataManager.Instance.LocalUserData!.ParkGuideViewedMaxId[2]);
            // The highest ids are the same as before and have now been viewed, so the tip goes
            // idle. Progress 3 of 3 makes the reward available. Clauses are absent, and the three
            // known ones must survive that.
            data.UpdateParkGuideData(new ParkGuide.Types.Info
            {
                ParkGuideMaxId = { [1] = 5, [2] = 4 },
                Tasks = { [1] = new ParkGuideTask { TaskId = 1, Progress = 3, Complete = 3 } },
            });
            Assert.Equal(ParkGuideType.PgtIdle, data.ParkGuideTip);
            Assert.True(data.ParkGuideCanGetReward);
            Assert.Equal(3, data.ParkGuideInfoList.Count);
        });
    }

    [Fact]
    public void Plane_is_removed_when_none_of_its_treasure_boxes_can_be_opened_any_more()
    {
        using var park = new TestPark();
        park.Join("anna").Do(() =>
        {
            var data = ParkDataManager.Instance;
            var now = TimeUtil.GetServerTimeStampToMilliseconds();
            var opened = 0;
            EventDispatcher.Instance.AddListener<AirdropState.Types.Box>(EventType.AirDropOpenBox, _ => opened++);

            // A plane whose boxes vanish in 2 seconds is not kept, while 9 seconds is enough.
            data.SetAirdropStates(CreateAirdrop(7, now + 2000, claimed: false));
            Assert.Empty(data.Planes);
            // Box 71 changes from unclaimed to claimed only once, so the repeated last message
            // must not raise the event again.
            data.SetAirdropStates(CreateAirdrop(7, now + 9000, claimed: false));
            data.SetAirdropStates(CreateAirdrop(7, now + 9000, claimed: true));
            data.SetAirdropStates(CreateAirdrop(7, now + 9000, claimed: true));
            Assert.Equal(1, opened);

            // Box 71 is already claimed, so deleting 72 leaves plane 7 with nothing to open.
            data.DelAirBox(72);
            Assert.Empty(data.Planes);
            Assert.Empty(data.AirBoxs);
        });

        static AirdropState CreateAirdrop(long plane, long disappearsAt, bool claimed) => new()
        {
            Id = 1,
            Planes =
            {
                new AirdropState.Types.Plane
                {
                    Id = plane,
                    Boxes =
                    {
                        new AirdropState.Types.Box { Id = plane * 10 + 1, DisappearTimestamp = disappearsAt, Claimed = claimed },
                        new AirdropState.Types.Box { Id = plane * 10 + 2, DisappearTimestamp = disappearsAt },
                    },
                },
            },
        };
    }
}
