/*
 * Plays through how the dog obeys on a walk and during training at home. Players join the class's
 * park, get a dog through MakeCoupleWithDog or AdoptDogWithResident, and enter its home before a
 * walk or a training session starts. Commands go out as events inside a player's Do, and the park
 * must then be advanced with Run, RunUntil or Wait before their effect can be checked. A couple
 * shares the dog, so one test lets both partners act on it and compares what their clients report.
 */
using DefProto;
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Client.Tests;

public sealed partial class DogTests
{
    [Fact]
    public void Resting_dog_comes_to_its_owner_when_it_is_called()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        anna.Do(() => GameService.Instance.CSPetHouseWalkies());
        park.RunUntil(() => GetSceneType(anna) == SceneType.ParkScene && anna.Self?.m_ParkPetDogBase is not null);
        var dog = (SelfPetDog)anna.Self!.m_ParkPetDogBase!;
        park.RunUntil(() => dog.State == SelfPetDog.PetAnimationState.Idel);
        // Three units lies inside the 2 to 4 that is checked twice and outside the 1.5 that counts
        // as having come. Without this distance, a dog that was already close would pass the last
        // check without moving.
        anna.Do(() => anna.Self.ForceSetPosition(dog.Transform.Position + new Vector3(0, 0, 3)));
        park.Run(3);
        Assert.InRange(GetDistance(dog, anna.Self), 2, 4);
        GiveCommand(PetHouse.Types.CommandType.CtCall);
        park.Run(0.5);
        // Sitting down overtakes the call after half a second, so the dog has to drop its approach
        // and stay at least two units away.
        GiveCommand(PetHouse.Types.CommandType.CtSitDown);
        park.Run(2);
        Assert.InRange(GetDistance(dog, anna.Self), 2, 4);
        park.Run(1);
        GiveCommand(PetHouse.Types.CommandType.CtCall);
        park.Run(3);
        Assert.InRange(GetDistance(dog, anna.Self), 0, 1.5f);

        void GiveCommand(PetHouse.Types.CommandType command) =>
            anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.ParkDogAnimationPlay, command));
    }

    /// <summary>Every 30 seconds, the dog greets a friend who is standing nearby.</summary>
    [Fact]
    public void Dog_does_not_interrupt_a_trick_to_greet_a_friend()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        anna.Do(() => GameService.Instance.CSPetHouseWalkies());
        park.RunUntil(() => GetSceneType(anna) == SceneType.ParkScene && anna.Self?.m_ParkPetDogBase is not null);
        var dog = anna.Self!.m_ParkPetDogBase!;
        anna.Do(() => anna.Self.ForceSetPosition(new Vector3(0, 0, 4)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(1.5f, 0, 4)));
        park.Run(5);
        // Outside the frame loop the rounds take 15 × 1.6 = 24 seconds, and the 15 × 95 frames add
        // the rest of a greeting interval. With far fewer rounds, the test could end before a
        // greeting is due.
        for (var trick = 0; trick < 15; trick++)
        {
            anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.ParkDogAnimationPlay, PetHouse.Types.CommandType.CtUpend));
            park.Run(0.1);
            // Looks at the animation after each frame, because a greeting that replaces the trick
            // for a moment would slip past a single check at the end.
            for (var frame = 0; frame < 95; frame++)
            {
                park.Run();
                Assert.Equal("Upend", dog.Object.GetBelow<Animator>()!.GetStateName());
            }
            park.Run(1.5);
        }
    }

    [Fact]
    public void Player_cannot_take_the_dog_away_while_their_partner_is_training_it()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        MakeCoupleWithDog(anna, ben);
        EnterDogHome(anna);
        EnterDogHome(ben);
        // Ben is about to walk the dog when his partner begins to train it.
        var screen = ben.World.FindFirst<UIDogMainState>()!;
        ben.Press(screen.OnClickPlay);
        anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.PetDogTraingingSet, PetHouse.Types.CommandType.CtCall));
        park.RunUntil(() => GetDogHome(ben)!.CurrentMode == PetModel.PmTraining);
        // Ben confirms after the training has begun, so his walk must be refused although the
        // question was already open. The shower button on the same screen must have no effect
        // either.
        ben.AnswerQuestion("是");
        ben.Do(screen.OnClickShower);
        park.Run(1);
        Assert.Equal((PetModel.PmTraining, SubModelType.SmtNone), (GetDogHome(anna)!.CurrentMode, GetPetData(anna).m_SubModelType));
        Assert.Equal(SceneType.PetHomeScene, GetSceneType(ben));
        // The training must end by itself when nothing has happened for five minutes.
        park.Wait(310);
        Assert.All([anna, ben], player => Assert.Equal(PetModel.PmNormal, GetDogHome(player)!.CurrentMode));
    }

    [Fact]
    public void Dog_learns_a_phrase_that_the_player_types()
    {
        var anna = park.Join("anna");
        AdoptDogWithResident(anna);
        anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.PetDogTraingingSet, PetHouse.Types.CommandType.CtCall));
        park.RunUntil(() => GetDogHome(anna)!.CurrentMode == PetModel.PmTraining);
        var view = anna.Do(() => anna.World.FindFirst<UIDogInstruct>()!);
        anna.Do(() =>
        {
            view.written.Value = "包子快过来";
            view.OnClickWritten();
            view.OnClickSaveInstruct();
        });
        anna.AnswerQuestion("是");
        // Waits for the stored phrase as well as the mode, because the dog cannot recognise a
        // phrase that has not been saved for this player yet.
        park.RunUntil(
            () =>
                GetDogHome(anna)!.CurrentMode == PetModel.PmNormal
                    && GetPetData(anna).HasInputPetCommand(anna.Uid, PetHouse.Types.CommandType.CtCall));
        // The spoken phrase has one character more than the saved one, so an exact comparison
        // would not match it.
        anna.Do(() => GetDogHome(anna)!.ObeyPhrase("包子快过来呀"));
        park.RunUntil(() => GetDogHome(anna)!.ActionInfo?.Action is 20004 or PetDog.ConfuseID);
    }
}
