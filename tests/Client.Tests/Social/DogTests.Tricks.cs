using DefProto;
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Client.Tests;

public sealed partial class DogTests
{
    [Fact]
    public void A_dog_that_rests_some_steps_away_comes_when_it_is_called()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        anna.Do(() => GameService.Instance.CSPetHouseWalkies());
        park.RunUntil(() => SceneOf(anna) == SceneType.ParkScene && anna.Self?.m_ParkPetDogBase is not null);
        var dog = (SelfPetDog)anna.Self!.m_ParkPetDogBase!;
        park.RunUntil(() => dog.State == SelfPetDog.PetAnimationState.Idel);
        anna.Do(() => anna.Self.ForceSetPosition(dog.Transform.Position + new Vector3(0, 0, 3)));
        park.Run(3);
        Assert.InRange(Distance(dog, anna.Self), 2, 4);
        Tell(PetHouse.Types.CommandType.CtCall);
        park.Run(0.5);
        Tell(PetHouse.Types.CommandType.CtSitDown);
        park.Run(2);
        Assert.InRange(Distance(dog, anna.Self), 2, 4);
        park.Run(1);
        Tell(PetHouse.Types.CommandType.CtCall);
        park.Run(3);
        Assert.InRange(Distance(dog, anna.Self), 0, 1.5f);

        void Tell(PetHouse.Types.CommandType command) =>
            anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.ParkDogAnimationPlay, command));
    }

    /// <summary>Every half minute, the dog greets a friend who stands nearby.</summary>
    [Fact]
    public void A_dog_greets_nobody_in_the_middle_of_a_trick()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        anna.Do(() => GameService.Instance.CSPetHouseWalkies());
        park.RunUntil(() => SceneOf(anna) == SceneType.ParkScene && anna.Self?.m_ParkPetDogBase is not null);
        var dog = anna.Self!.m_ParkPetDogBase!;
        anna.Do(() => anna.Self.ForceSetPosition(new Vector3(0, 0, 4)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(1.5f, 0, 4)));
        park.Run(5);
        for (var trick = 0; trick < 15; trick++)
        {
            anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.ParkDogAnimationPlay, PetHouse.Types.CommandType.CtUpend));
            park.Run(0.1);
            for (var frame = 0; frame < 95; frame++)
            {
                park.Run();
                Assert.Equal("Upend", dog.Object.GetBelow<Animator>()!.StateName());
            }
            park.Run(1.5);
        }
    }

    [Fact]
    public void Nobody_takes_a_dog_out_of_the_lesson_that_their_partner_gives()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        GiveDog(anna, ben);
        GoHome(anna);
        GoHome(ben);
        // Both partners start something with the dog at the same moment.
        var screen = ben.World.FindFirst<UIDogMainState>()!;
        ben.Press(screen.OnClickPlay);
        anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.PetDogTraingingSet, PetHouse.Types.CommandType.CtCall));
        park.RunUntil(() => Home(ben)!.CurrentMode == PetModel.PmTraining);
        ben.Answer("是");
        ben.Do(screen.OnClickShower);
        park.Run(1);
        Assert.Equal((PetModel.PmTraining, SubModelType.SmtNone), (Home(anna)!.CurrentMode, Pets(anna).m_SubModelType));
        Assert.Equal(SceneType.PetHomeScene, SceneOf(ben));
        // The training ends by itself when nothing has happened for five minutes.
        park.Wait(310);
        Assert.All([anna, ben], player => Assert.Equal(PetModel.PmNormal, Home(player)!.CurrentMode));
    }

    /// <summary>A player without a microphone types the phrase, tries it with a click, and saves it.</summary>
    [Fact]
    public void A_dog_learns_to_come()
    {
        var anna = park.Join("anna");
        AdoptWithResident(anna);
        anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.PetDogTraingingSet, PetHouse.Types.CommandType.CtCall));
        park.RunUntil(() => Home(anna)!.CurrentMode == PetModel.PmTraining);
        var view = anna.Do(() => anna.World.FindFirst<UIDogInstruct>()!);
        anna.Do(() =>
        {
            view.written.Value = "包子快过来";
            view.OnClickWritten();
            view.OnClickSaveInstruct();
        });
        anna.Answer("是");
        park.RunUntil(
            () =>
                Home(anna)!.CurrentMode == PetModel.PmNormal && Pets(anna).HasInputPetCommand(anna.Uid, PetHouse.Types.CommandType.CtCall));
        anna.Do(() => Home(anna)!.Hear("包子快过来呀"));
        park.RunUntil(() => Home(anna)!.ActionInfo?.Action is 20004 or PetDog.ConfuseID);
    }
}
