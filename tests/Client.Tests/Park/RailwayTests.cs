using FacilityType = DefProto.Facility.Types.Type;

namespace Client.Tests.Park;

public sealed class RailwayTests
{
    [Fact]
    public void Everybody_sees_a_train_go_round_with_its_rider()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.RunUntil(() => anna.See(ben) is not null && ben.See(anna) is not null);

        anna.WalkInto("RomanticCarriage");
        anna.Answer("单人出发");
        park.RunUntil(() => anna.Self!.IsCarried && ben.See(anna)!.IsCarried);
        park.Run(20);
        var place = anna.Self!.Transform.Position;
        Assert.InRange((place with { Y = 0 }).Length(), 70, 74);
        Assert.InRange(Vector3.Distance(place, ben.See(anna)!.Transform.Position), 0, 1.2f);
        Assert.Equal(FacilityType.TtrainStation, ben.Do(() => ParkDataManager.Instance.GetPlayerFacility(anna.Uid)));

        park.Run(50);
        foreach (var seen in new[] { anna.Self!, ben.See(anna)! })
        {
            Assert.False(seen.IsCarried);
            Assert.InRange(Vector3.Distance(new Vector3(-50, 2.65f, -40), seen.Transform.Position), 0, 0.5f);
        }
        Assert.False(anna.Self!.IsFrozen);
        Assert.Equal(FacilityType.Tidle, ben.Do(() => ParkDataManager.Instance.GetPlayerFacility(anna.Uid)));
    }
}
