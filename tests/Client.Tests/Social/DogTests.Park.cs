/*
 * Follows the dog from adoption to its walks in the park, as seen by its owner, the partner and
 * strangers. The tests send requests through one player's game, run the park until the effect
 * appears, and often compare that player's view with another's. A walking dog hangs on its owner's
 * character, so a partner or stranger finds it through their own copy of the owner. Two tests
 * create a park of their own with residents, and one of them starts a ride directly on the server.
 */
using Client.Tests.Social;
using DefProto;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Client.Tests;

public sealed partial class DogTests
{
    /// <summary>Both partners must choose the same dog and the same name.</summary>
    [Fact]
    public void Couple_adopts_a_dog_and_walks_it_in_the_park()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // This makes a couple without a dog, because the proposal and naming steps below are
        // themselves under test.
        Partners.MakeCouple(park, anna, ben);
        EnterDogHome(anna);
        EnterDogHome(ben);
        ProposeDog(anna);
        park.RunUntil(() => anna.Window is UIConfirmDog && ben.Window is UIConfirmDog);
        // Closing the window must decline the proposed dog for both partners.
        anna.Hand.Press(Key.Escape);
        park.RunUntil(() => ben.Window is null);
        ProposeDog(anna);
        park.RunUntil(() => anna.Window is UIConfirmDog && ben.Window is UIConfirmDog);
        foreach (var player in (ParkPlayer[])[anna, ben]) player.Do(((UIConfirmDog)player.Window!).OnClickConfirm);
        park.Run(0.2);
        EnterDogName(anna, "团子");
        EnterDogName(ben, "包子");
        park.Run(0.3);
        // Two different names must not complete the adoption, and the naming step must stay open
        // so that both can enter a name again.
        Assert.False(GetPetData(anna).HasPet);
        EnterDogName(anna, "包子");
        EnterDogName(ben, "包子");
        park.RunUntil(() => GetDogHome(anna)?.petDog is not null && GetDogHome(ben)?.petDog is not null);
        Assert.Equal("包子", GetPetData(ben).DogName);

        // Other players must not be able to enter the dog's home, even if they know its ID.
        var carl = park.Join("carl");
        EnterDogHome(carl, anna.Do(() => SceneMan.Instance.GetServiceSceneID(SceneType.PetHomeScene)));
        Assert.Null(carl.See(anna));

        anna.Do(() => GameService.Instance.CSPetHouseWalkies());
        park.RunUntil(() => GetSceneType(anna) == SceneType.ParkScene && anna.Self?.m_ParkPetDogBase is not null);
        Assert.True(anna.Self!.Transform.Position.Length() < 5);
        ben.AnswerQuestion("是");
        park.RunUntil(() => GetSceneType(ben) == SceneType.ParkScene && ben.See(anna)?.m_ParkPetDogBase is not null);
        // The dog belongs to Anna's character, so Ben sees it on his copy of her and has none
        // himself.
        Assert.Null(ben.Self!.m_ParkPetDogBase);

        // Other players must not see Anna run on when her connection is lost.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 4)));
        anna.World.Input.Frame.HeldKeys.Add(Key.W);
        park.Run(1.5);
        // Anna is still running when the connection breaks for four seconds, and she releases the
        // key during the break. The distances are checked 3.2 seconds in, so Ben's game has to
        // stop her without hearing from her.
        anna.Connection!.Interrupt(4);
        park.Run(0.2);
        anna.World.Input.Frame.HeldKeys.Remove(Key.W);
        park.Run(3);
        Assert.InRange(GetDistance(ben.See(anna)!, anna.Self), 0, 4);
        Assert.InRange(GetDistance(ben.See(anna)!.m_ParkPetDogBase!, anna.Self.m_ParkPetDogBase!), 0, 4);
        // This takes the test past the end of the interruption, so the following steps use a
        // working connection.
        park.Run(2);

        // The jump moves Anna away from her dog, and Ben must then see the dog catch up with her.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(14, 0, -6)));
        park.RunUntil(() => GetDistance(ben.See(anna)!.m_ParkPetDogBase!, ben.See(anna)!) < 2);
        // The buttons for the dog's commands must disappear when the player gets on a ride.
        anna.Do(() => GameManager.Instance.HandleClick(anna.Self.m_ParkPetDogBase!.Object.Tag, anna.Self.m_ParkPetDogBase.Object));
        Assert.True(anna.World.FindAll<UIPetSkill>()[0].m_Root.IsActive);
        anna.WalkInto("ParkCarouselCollider");
        anna.AnswerQuestion("出发！");
        park.Run(15);
        Assert.False(anna.World.FindAll<UIPetSkill>()[0].m_Root.IsActive);
        Assert.InRange(GetDistance(ben.See(anna)!.m_ParkPetDogBase!, anna.Self.m_ParkPetDogBase!), 0, 0.5f);
        EnterDogHome(ben);
        Assert.True(ben.Do(() => GetPetData(ben).IsPartnerWalkingDog));
        EnterDogHome(anna);
        // Anna's return home ends the walk, which puts the dog back into its normal state.
        park.RunUntil(() => GetPetData(anna).m_SubModelType == SubModelType.SmtNone);

        park.RunUntil(() => anna.See(ben) is not null);
        // Ben's service is shut down as the last step because nothing after it needs him to act.
        ben.Do(() => GameService.Instance.TearDown());
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben离开了"));
    }

    [Fact]
    public void Dogs_walk_ends_when_its_owner_leaves_the_park_for_more_than_a_minute()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        anna.Do(() => GameService.Instance.CSPetHouseWalkies());
        park.RunUntil(() => GetSceneType(anna) == SceneType.ParkScene && ben.See(anna)?.m_ParkPetDogBase is not null);
        // Ninety seconds inside the park must not end the walk, so the limit applies to time spent
        // away from it.
        park.Wait(90);
        // The short absence must come first, because the long one ends the walk for the rest of
        // the test. With 30 seconds the partner's flag and the dog are expected to remain, and
        // with 90 both must be gone.
        foreach (var seconds in new[] { 30, 90 })
        {
            TravelTo(SceneType.MainScene);
            park.Wait(seconds);
            Assert.Equal(seconds < 60, ben.Do(() => GetPetData(ben).IsPartnerWalkingDog));
            TravelTo(SceneType.ParkScene);
            park.RunUntil(() => ben.See(anna) is not null);
            Assert.Equal(seconds < 60, ben.See(anna)!.m_ParkPetDogBase is not null);
        }

        // Waiting for Self as well as the scene type makes sure that Anna's character exists there
        // before the next step.
        void TravelTo(SceneType scene)
        {
            anna.Do(() => GameManager.Instance.SwitchScene(scene, 0, null));
            park.RunUntil(() => GetSceneType(anna) == scene && anna.Self is not null);
        }
    }

    /// <summary>When the couple separates during a walk, the dog may finish it.</summary>
    [Fact]
    public void Couple_loses_its_dog_when_the_partners_separate()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        anna.Do(() => GameService.Instance.CSPetHouseWalkies());
        park.RunUntil(() => ben.See(anna)?.m_ParkPetDogBase is not null);
        // The callback fails the test with the reason it is given.
        ben.Do(() => GameService.Instance.DismissCouple((_, reason) => Assert.Fail(reason)));
        park.Wait(90);
        Assert.All([anna, ben], player => Assert.False(GetPetData(player).HasPet));
        // The pet data is gone by now, but the dog in the park must still run after Anna when she
        // jumps away.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(14, 0, -6)));
        park.RunUntil(() => GetDistance(ben.See(anna)!.m_ParkPetDogBase!, ben.See(anna)!) < 2);
    }

    [Fact]
    public void Dog_cannot_bark_without_a_pause()
    {
        var (anna, ben, carl) = (park.Join("anna"), park.Join("ben"), park.Join("carl"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        anna.Do(() => GameService.Instance.CSPetHouseWalkies());
        park.RunUntil(() => GetSceneType(anna) == SceneType.ParkScene && carl.See(anna)?.m_ParkPetDogBase is not null);
        var heard = carl.RecordSounds();
        // Fifty requests go out over about five seconds, straight through the service, so no
        // button can slow them down. Five to nine barks heard by Carl mean a pause of roughly 0.55
        // to 1 second between them.
        for (var i = 0; i < 50; i++)
        {
            anna.Do(() => GameService.Instance.CSPetUpdate(carl.Self!.Transform.Position, 0, 0, 0, actionId: 1001, -1));
            park.Run(0.1);
        }
        Assert.InRange(heard.Count(sound => sound == "Dog_Bark"), 5, 9);
    }

    [Fact]
    public void Dog_commands_are_hidden_when_the_player_boards_a_boat()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        // The event opens the command panel directly, so Ben needs no dog for this test.
        ben.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.ParkDogOrderPanelUpdate, true));
        var commands = ben.World.FindAll<UIPetSkill>()[0].m_Root;
        Assert.True(commands.IsActive);
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.Tboat, 8, default, ben.Uid, 0));
        park.Run(0.3);
        ben.Do(() => GameService.Instance.OnSendCSFacilityReply(FacilityType.Tboat, 8, anna.Uid, true));
        // The panel is checked once Ben has boarded, since accepting the invitation does not seat
        // him at once.
        park.RunUntil(() => ben.Self!.IsInBoat);
        Assert.False(commands.IsActive);
    }

    [Fact]
    public void Tap_on_a_residents_dog_shows_its_card()
    {
        using var busyPark = new TestPark(residents: 5);
        var anna = busyPark.Join("anna");
        var owner = anna.Do(() => GameManager.Instance.GetPlayer(FirstResidentUid + 4))!;
        var dog = owner.m_ParkPetDogBase!;
        busyPark.Run(5);
        // After five seconds of walking the dog must still be near its owner, so the tap below is
        // on a dog that follows properly.
        Assert.True(GetDistance(dog, owner) < 3);
        anna.Do(() => GameManager.Instance.HandleClick(dog.Object.Tag, dog.Object));
        busyPark.RunUntil(() => anna.Window is UIParkDogInfo);
        Assert.Equal(4, ((UIParkDogInfo)anna.Window!).m_GraspTxtArray.Count(text => text.Value == "已掌握"));
    }

    [Fact]
    public void Dog_waits_while_its_owner_is_on_a_ride()
    {
        using var busyPark = new TestPark(residents: 5);
        var anna = busyPark.Join("anna");
        var dog = anna.Do(() => GameManager.Instance.GetPlayer(FirstResidentUid + 4))!.m_ParkPetDogBase!;
        var place = dog.Transform.Position;
        // The dog has to be seen moving first, or standing still later would prove nothing.
        busyPark.RunUntil(() => Vector3.Distance(place, dog.Transform.Position) > 1);
        var owner = busyPark.Server.Get<Server.Residents>().Find(FirstResidentUid + 4)!;
        // The resident is found on the server and has no player here to press anything, so the
        // ride is started there, inside the server's own Invoke.
        busyPark.Server.Invoke(() => busyPark.Server.Get<Server.Facilities>().StartRideOrInvite(
            owner, owner.Scene!, new DefProto.CSFacilityStart { Type = FacilityType.Tcarousel, Id = 4001 }));
        // The place is measured again after the ride has begun, and the tolerance of 2 lets the
        // dog finish its last steps.
        place = dog.Transform.Position;
        busyPark.Run(10);
        Assert.InRange(Vector3.Distance(place, dog.Transform.Position), 0, 2);
    }
}
