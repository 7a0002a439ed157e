using Client.Tests.Social;
using DefProto;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Client.Tests;

public sealed partial class DogTests
{
    /// <summary>Two players choose a dog, agree on its name, and one takes it for a walk, which the other sees.</summary>
    [Fact]
    public void A_couple_adopts_a_dog_and_walks_it()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.Pair(park, anna, ben);
        GoHome(anna);
        GoHome(ben);
        Choose(anna);
        park.RunUntil(() => anna.Window is UIConfirmDog && ben.Window is UIConfirmDog);
        // Who closes the window has said no; the next proposal asks both anew.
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

        // Nobody else gets in, whatever they know.
        var carl = park.Join("carl");
        GoHome(carl, anna.Do(() => SceneMan.Instance.GetServiceSceneID(SceneType.PetHomeScene)));
        Assert.Null(carl.See(anna));

        anna.Do(() => GameService.Instance.CSPetHouseWalkies());
        park.RunUntil(() => SceneOf(anna) == SceneType.ParkScene && anna.Self?.m_ParkPetDogBase is not null);
        Assert.True(anna.Self!.Transform.Position.Length() < 5);
        ben.Answer("是");
        park.RunUntil(() => SceneOf(ben) == SceneType.ParkScene && ben.See(anna)?.m_ParkPetDogBase is not null);
        Assert.Null(ben.Self!.m_ParkPetDogBase);

        // Who loses their line on the way is not seen to run on without end, and neither is their dog.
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
        // Between the dog and its owner lies a fence, and nobody gives it orders from there.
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

        // Whoever is left alone with the dog reads why.
        park.RunUntil(() => anna.See(ben) is not null);
        ben.Do(() => GameService.Instance.TearDown());
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben离开了"));
    }

    /// <summary>But not by a short look elsewhere.</summary>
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

    /// <summary>The dog has its walk to the end, and neither is asked to feed one that lives where they can't go any more.</summary>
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

    /// <summary>They would lie over the ranking of the boats.</summary>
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

    /// <summary>Some who live in the park have dogs. A tap on one shows its card.</summary>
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
