using Client.Tests.Social;
using DefProto;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Client.Tests;

public sealed partial class DogTests
{
    /// <summary>
    /// Two partners choose a dog and agree on its name. Then one of them walks it in the park, where the other one sees it.
    /// </summary>
    [Fact]
    public void A_couple_adopts_a_dog_and_walks_it()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.Pair(park, anna, ben);
        GoHome(anna);
        GoHome(ben);
        Choose(anna);
        park.RunUntil(() => anna.Window is UIConfirmDog && ben.Window is UIConfirmDog);
        // A player who closes the window declines the dog. The next proposal must ask both partners again.
        anna.Hand.Press(Key.Escape);
        park.RunUntil(() => ben.Window is null);
        Choose(anna);
        park.RunUntil(() => anna.Window is UIConfirmDog && ben.Window is UIConfirmDog);
        foreach (var one in (ParkPlayer[])[anna, ben]) one.Do(((UIConfirmDog)one.Window!).OnClickConfirm);
        park.Run(0.2);
        Name(anna, "团子");
        Name(ben, "包子");
        park.Run(0.3);
        Assert.False(Pets(anna).HasPet);
        Name(anna, "包子");
        Name(ben, "包子");
        park.RunUntil(() => Home(anna)?.petDog is not null && Home(ben)?.petDog is not null);
        Assert.Equal("包子", Pets(ben).DogName);

        // Other players can't enter the dog's home, even if they know the ID of its scene.
        var carl = park.Join("carl");
        GoHome(carl, anna.Do(() => SceneMan.Instance.GetServiceSceneID(SceneType.PetHomeScene)));
        Assert.Null(carl.See(anna));

        anna.Do(() => GameService.Instance.CSPetHouseWalkies());
        park.RunUntil(() => SceneOf(anna) == SceneType.ParkScene && anna.Self?.m_ParkPetDogBase is not null);
        Assert.True(anna.Self!.Transform.Position.Length() < 5);
        ben.Answer("是");
        park.RunUntil(() => SceneOf(ben) == SceneType.ParkScene && ben.See(anna)?.m_ParkPetDogBase is not null);
        Assert.Null(ben.Self!.m_ParkPetDogBase);

        // When a running player loses the connection, others must not see the player and the dog run on forever.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 4)));
        anna.World.Input.Frame.Keys.Add(Key.W);
        park.Run(1.5);
        anna.Road!.Cut(4);
        park.Run(0.2);
        anna.World.Input.Frame.Keys.Remove(Key.W);
        park.Run(3);
        Assert.InRange(Distance(ben.See(anna)!, anna.Self), 0, 4);
        Assert.InRange(Distance(ben.See(anna)!.m_ParkPetDogBase!, anna.Self.m_ParkPetDogBase!), 0, 4);
        park.Run(2);

        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(14, 0, -6)));
        park.RunUntil(() => Distance(ben.See(anna)!.m_ParkPetDogBase!, ben.See(anna)!) < 2);
        // The dog can't follow the player onto a ride, so the player can't give it commands there.
        anna.Do(() => GameManager.Instance.Tap(anna.Self.m_ParkPetDogBase!.Object.Tag, anna.Self.m_ParkPetDogBase.Object));
        Assert.True(anna.World.FindAll<UIPetSkill>()[0].m_Root.IsActive);
        anna.WalkInto("ParkCarouselCollider");
        anna.Answer("出发！");
        park.Run(15);
        Assert.False(anna.World.FindAll<UIPetSkill>()[0].m_Root.IsActive);
        Assert.InRange(Distance(ben.See(anna)!.m_ParkPetDogBase!, anna.Self.m_ParkPetDogBase!), 0, 0.5f);
        GoHome(ben);
        Assert.True(ben.Do(() => Pets(ben).PartnerWalksDog));
        GoHome(anna);
        park.RunUntil(() => Pets(anna).m_SubModelType == SubModelType.SmtNone);

        // The player is told why they are alone with the dog.
        park.RunUntil(() => anna.See(ben) is not null);
        ben.Do(() => GameService.Instance.TearDown());
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben离开了"));
    }

    /// <summary>A short visit to another scene doesn't end the walk.</summary>
    [Fact]
    public void Who_walks_the_dog_and_then_does_something_else_has_brought_it_home()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        anna.Do(() => GameService.Instance.CSPetHouseWalkies());
        park.RunUntil(() => SceneOf(anna) == SceneType.ParkScene && ben.See(anna)?.m_ParkPetDogBase is not null);
        park.Wait(90);
        foreach (var seconds in new[] { 30, 90 })
        {
            Go(SceneType.MainScene);
            park.Wait(seconds);
            Assert.Equal(seconds < 60, ben.Do(() => Pets(ben).PartnerWalksDog));
            Go(SceneType.ParkScene);
            park.RunUntil(() => ben.See(anna) is not null);
            Assert.Equal(seconds < 60, ben.See(anna)!.m_ParkPetDogBase is not null);
        }

        void Go(SceneType scene)
        {
            anna.Do(() => GameManager.Instance.SwitchScene(scene, 0, null));
            park.RunUntil(() => SceneOf(anna) == scene && anna.Self is not null);
        }
    }

    /// <summary>
    /// The current walk goes on. But neither player is asked to feed the dog any more, because they can't enter its home.
    /// </summary>
    [Fact]
    public void Two_who_part_while_the_dog_is_out_have_none()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        anna.Do(() => GameService.Instance.CSPetHouseWalkies());
        park.RunUntil(() => ben.See(anna)?.m_ParkPetDogBase is not null);
        ben.Do(() => GameService.Instance.DismissCouple((_, reason) => Assert.Fail(reason)));
        park.Wait(90);
        Assert.All([anna, ben], one => Assert.False(Pets(one).HasPet));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(14, 0, -6)));
        park.RunUntil(() => Distance(ben.See(anna)!.m_ParkPetDogBase!, ben.See(anna)!) < 2);
    }

    /// <summary>The dog's commands would cover the ranking of the boats.</summary>
    [Fact]
    public void Nobody_takes_the_dogs_commands_out_to_sea()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.ParkDogOrderPanelUpdate, true));
        var commands = ben.World.FindAll<UIPetSkill>()[0].m_Root;
        Assert.True(commands.IsActive);
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tboat, 8, default, ben.Uid, 0));
        park.Run(0.3);
        ben.Do(() => GameService.Instance.OnSendCSFacilityReply(FacilityType.Tboat, 8, anna.Uid, true));
        park.RunUntil(() => ben.Self!.IsInBoat);
        Assert.False(commands.IsActive);
    }

    /// <summary>Some residents have dogs. Players can tap a dog to read about it.</summary>
    [Fact]
    public void A_tap_on_another_dog_shows_its_card()
    {
        using var busy = new TestPark(residents: 5);
        var anna = busy.Join("anna");
        var owner = anna.Do(() => GameManager.Instance.GetPlayer(FirstResident + 4))!;
        var dog = owner.m_ParkPetDogBase!;
        busy.Run(5);
        Assert.True(Distance(dog, owner) < 3);
        anna.Do(() => GameManager.Instance.Tap(dog.Object.Tag, dog.Object));
        busy.RunUntil(() => anna.Window is UIParkDogInfo);
        Assert.Equal(4, ((UIParkDogInfo)anna.Window!).m_GraspTxtArray.Count(text => text.Value == "已掌握"));
    }

    [Fact]
    public void A_dog_whose_owner_gets_on_a_ride_waits()
    {
        using var busy = new TestPark(residents: 5);
        var anna = busy.Join("anna");
        var dog = anna.Do(() => GameManager.Instance.GetPlayer(FirstResident + 4))!.m_ParkPetDogBase!;
        var place = dog.Transform.Position;
        busy.RunUntil(() => Vector3.Distance(place, dog.Transform.Position) > 1);
        var owner = busy.Server.Get<Server.Residents>().Find(FirstResident + 4)!;
        busy.Server.Invoke(() => busy.Server.Get<Server.Facilities>().Start(
            owner, owner.Scene!, new DefProto.CSFacilityStart { Type = FacilityType.Tcarousel, Id = 4001 }));
        place = dog.Transform.Position;
        busy.Run(10);
        Assert.InRange(Vector3.Distance(place, dog.Transform.Position), 0, 2);
    }
}
