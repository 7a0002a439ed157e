using DefProto;

namespace Client.Tests.Park;

public sealed class ParkDataTests
{
    [Fact]
    public void The_guide_book_knows_its_news_and_rewards()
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
            Assert.Equal([903, 902, 901], data.ParkGuideInfoList.Select(clause => clause.GuideId));
            Assert.Equal(ParkGuideType.PgtActivity, data.ParkGuideTip);
            Assert.False(data.ParkGuideCanGetReward);

            data.UpdatelocalParkGuideMaxId();
            Assert.Equal(4, DataManager.Instance.LocalUserData!.ParkGuideViewedMaxId[2]);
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
    public void A_plane_goes_with_the_last_box_that_could_be_opened()
    {
        using var park = new TestPark();
        park.Join("anna").Do(() =>
        {
            var data = ParkDataManager.Instance;
            var now = TimeUtil.GetServerTimeStampToMilliseconds();
            var opened = 0;
            EventDispatcher.Instance.AddListener<AirdropState.Types.Box>(EventType.AirDropOpenBox, _ => opened++);

            data.SetAirdropStates(Drop(7, now + 2000, claimed: false));
            Assert.Empty(data.Planes);
            data.SetAirdropStates(Drop(7, now + 9000, claimed: false));
            data.SetAirdropStates(Drop(7, now + 9000, claimed: true));
            data.SetAirdropStates(Drop(7, now + 9000, claimed: true));
            Assert.Equal(1, opened);

            data.DelAirBox(72);
            Assert.Empty(data.Planes);
            Assert.Empty(data.AirBoxs);
        });

        static AirdropState Drop(long plane, long until, bool claimed) => new()
        {
            Id = 1,
            Planes =
            {
                new AirdropState.Types.Plane
                {
                    Id = plane,
                    Boxes =
                    {
                        new AirdropState.Types.Box { Id = plane * 10 + 1, DisappearTimestamp = until, Claimed = claimed },
                        new AirdropState.Types.Box { Id = plane * 10 + 2, DisappearTimestamp = until },
                    },
                },
            },
        };
    }
}
