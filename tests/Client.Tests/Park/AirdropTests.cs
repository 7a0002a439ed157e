/*
 * Checks the airdrop, in which a plane drops treasure boxes over the park and the first player to
 * open one gets its content. The tests call SendPlane on the server instead of waiting for a
 * flight, then let time pass until the boxes are down. Each client has its own objects for the
 * same boxes, and info.Id links them. The tests place players relative to a box, click it or walk
 * past it, and compare what the clients show.
 */
using DefProto;

namespace Client.Tests.Park;

public sealed class AirdropTests
{
    [Fact]
    public void First_player_to_open_a_treasure_box_gets_its_content()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Server.Get<Server.Airdrop>().SendPlane(park.Server.Players.First().Scene!);
        park.Run(0.3);
        Assert.Equal(3, anna.World.FindAll<JewelBox>().Count);
        // The box that drops first is the one most surely on the ground when the test opens it.
        var box = anna.World.FindAll<JewelBox>().MinBy(box => box.info.DropTimestamp)!;
        // Carl joins while the plane is still over the park, so his client has to be told about a
        // drop that is already under way.
        park.RunUntil(() => Math.Abs(anna.World.FindAll<JewelPlane>().Single().Transform.Position.X) < 60);
        var latecomer = park.Join("carl");
        park.Wait(26);
        // The box has landed: its height is close to zero, with some tolerance for the ground.
        Assert.InRange(box.Transform.Position.Y, -0.1f, 0.5f);
        Assert.Equal(3, latecomer.World.FindAll<JewelBox>().Count);
        // A beam of light marks the treasure box, so that players see it from afar.
        Assert.Contains(
            anna.World.FindAll<Particles>(),
            beam => !beam.Object.IsPartOf(box.Object) && Vector3.Distance(beam.Transform.Position, box.Transform.Position) < 0.5f);

        // A player who is too far away can't open the box.
        anna.Do(() => anna.Self!.ForceSetPosition(box.Transform.Position + new Vector3(9, 0.1f, 0)));
        anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_Air_Jewel_Box, box.Object));
        park.Run(0.5);
        Assert.False(box.info.Claimed || anna.Window is JewelBoxResult);
        anna.Do(() => anna.Self!.ForceSetPosition(box.Transform.Position + new Vector3(1.5f, 0.1f, 0)));
        park.Run(0.3);
        // A double click must not tell the player that someone has already opened the box.
        for (var i = 0; i < 2; i++) anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_Air_Jewel_Box, box.Object));
        park.RunUntil(() => anna.Window is JewelBoxResult);
        park.Run(0.5);
        // The hint says that this box has already been opened. It must not appear for the player
        // who opened it herself.
        Assert.DoesNotContain(anna.World.FindAll<HintText>(), hint => hint.m_Text!.Value == "此宝箱已被开启");
        Assert.Contains(
            anna.Do(() => ParkFishing.GetRewardName(box.info.Reward.ItemConfigId)), ((JewelBoxResult)anna.Window!).Content.Value);

        // Ben's client has its own object for the box, so it's looked up by the shared id.
        var same = ben.World.FindAll<JewelBox>().First(other => other.info.Id == box.info.Id);
        ben.Do(same.OnClick);
        park.Run(0.5);
        // Ben gets no window with a reward, but he does see the box standing open.
        Assert.False(ben.Window is JewelBoxResult);
        Assert.Equal("Open", same.animator.GetStateName());
        // Opened boxes vanish after a few seconds. Of the three boxes, two must be left for all
        // players, including the one who joined late.
        park.Run(4.5);
        foreach (var player in new[] { anna, ben, latecomer }) Assert.Equal(2, player.World.FindAll<JewelBox>().Count);
    }

    [Fact]
    public void Player_walks_up_to_a_clicked_treasure_box_and_opens_it()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.Server.Get<Server.Airdrop>().SendPlane(park.Server.Players.First().Scene!);
        park.Wait(35);
        var box = anna.World.FindAll<JewelBox>()[0];
        // A horizontal unit vector from the box towards Anna. Setting Y to 0 before normalizing
        // keeps the distances below exact on the ground.
        var direction = Vector3.Normalize((anna.Self!.Transform.Position - box.Transform.Position) with { Y = 0 });
        // She stands eight units away, on the side she came from, so she must walk before the box
        // can open. The click below is the only input.
        anna.Do(() => anna.Self.ForceSetPosition(box.Transform.Position + direction * 8 + Vector3.UnitY / 10));
        anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_Air_Jewel_Box, box.Object));
        park.RunUntil(() => anna.Window is JewelBoxResult);
    }

    [Fact]
    public void Camera_follows_the_plane_and_its_falling_treasure_box()
    {
        using var park = new TestPark(startTime: new DateTimeOffset(2026, 12, 1, 8, 0, 0, TimeSpan.Zero));
        var anna = park.Join("anna");
        // The guide's pages arrive some time after joining, and the airdrop page is looked up
        // among them.
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Count > 0));
        park.Server.Get<Server.Airdrop>().SendPlane(park.Server.Players.First().Scene!);
        park.Run(0.5);
        var page = anna.Do(() => ParkDataManager.Instance.ParkGuideInfoList.Single(page => page.FacilityType == FacilityType.Tairdrop));
        var position = anna.Do(() => ParkDataManager.Instance.FindPageDestination(page)!.Value);
        anna.Do(() => anna.Self!.ForceSetPosition(position + Vector3.UnitZ * 4));
        anna.Do(() => UIParkGuide.OpenUIParkGuide(page.GuideId));
        anna.Press("带我去");
        var camera = anna.World.Visuals.MainCamera!;
        // The boxes are still high in the air, so their height is ignored when looking for the one
        // that belongs to the guide's destination.
        var box = anna.World.FindAll<JewelBox>().MinBy(box => Vector3.Distance(box.Transform.Position with { Y = 0 }, position))!;
        var seen = 0;
        // The collider is enabled at the end of the fall, which makes it the sign that the box has
        // landed.
        while (!box.boxCollider.Enabled)
        {
            park.Run(0.5);
            // While the plane exists it must be in view; once it's gone, the box takes its place.
            if (IsSeen(anna.World.FindFirst<JewelPlane>()?.Transform ?? box.Transform)) seen++;
        }
        // One sample is taken every half second, so 10 to 60 samples mean that the target was in
        // view for 5 to 30 seconds.
        Assert.InRange(seen, 10, 60);
        park.Run(3);
        Assert.True(IsSeen(box.Transform));
        // A negative Y means that the camera looks down, as it should for a box on the ground.
        Assert.True(camera.Transform.Forward.Y < 0);

        bool IsSeen(Engine.Transform thing) => anna.Do(() => Util.IsWorldPosInScreen(thing.Position, camera));
    }

    /// <summary>
    /// The destination is just behind the box or far behind it. A box turned by three degrees is
    /// hit slightly askew instead of head-on.
    /// </summary>
    [Theory]
    [InlineData(2, 0)]
    [InlineData(15, 0)]
    [InlineData(15, 3)]
    public void Player_walks_around_a_treasure_box_that_stands_in_the_way(float distanceBehindBox, float boxAngle)
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        park.Server.Get<Server.Airdrop>().SendPlane(park.Server.Players.First().Scene!);
        park.Wait(35);
        var box = anna.World.FindAll<JewelBox>()[0].Transform;
        var direction = Vector3.Normalize((anna.Self!.Transform.Position - box.Position) with { Y = 0 });
        anna.Do(() => box.Rotation = Angle.Look(direction) * Angle.YawToRotation(boxAngle));
        anna.Do(() => anna.Self.ForceSetPosition(box.Position + direction * 2 + Vector3.UnitY / 10));
        park.Run(0.5);
        var hasArrived = false;
        // Start and destination lie on opposite sides, so the straight line runs through the box.
        // With a distance of 2 she has to get from 2 units in front of it to 2 units behind it.
        anna.Do(() => anna.Self.GoToPosition(box.Position - direction * distanceBehindBox, () => hasArrived = true));
        // She gets up to ten seconds, and the loop ends as soon as she arrives.
        for (var i = 0; i < 10 && !hasArrived; i++) park.Run(1);
        Assert.True(hasArrived, $"She stands at {anna.Self.Transform.Position}, the box at {box.Position}.");
    }

    [Fact]
    public void Player_who_finds_an_avatar_is_told_how_to_use_it()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var found = new DefProto.Item { ItemConfigId = 300010 };
        // The result window is opened directly with a chosen item, because the content of a real
        // box can't be relied on to be an avatar.
        anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UIAirJewelBoxResult, args: new JewelBoxResult.Arg { item = found }));
        park.Run(0.5);
        anna.Press("收下啦");
        park.Run(0.2);
        Assert.Contains(anna.World.FindAll<HintText>(), hint => hint.m_Text!.Value.Contains("形象"));
    }
}
