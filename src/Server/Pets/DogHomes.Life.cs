using DefProto;
using Tables;
using Maths = Engine.Maths;
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Server;

/// <summary>Makes dogs act on their own and on command.</summary>
public sealed partial class DogHomes
{
    private const double EatThreshold = 70;
    private const int MaxCountedPerDay = 10;
    private const float WalkSpeed = 0.5f;
    private const float RunSpeed = 2;
    private const float BowlDistance = 0.5f;
    private const int EatAction = 70001;
    private const int RunAction = 10002;
    private const int KeepBallAction = 50002;
    private const int FetchBallAction = 50003;
    private static readonly TimeSpan MaxWalkBreak = TimeSpan.FromMinutes(1);

    private ActionTable Actions => new(Server);

    private readonly record struct ActionTable(ParkServer Server)
    {
        public TablePetActions? this[int id] => Server.Tables.Get<TablePetActions>()?.Find(id);
    }

    private void StrengthenFriendship(DogHome home, double points)
    {
        var dog = home.Dog!;
        dog.RelationValue += points;
        dog.RelationLevel = GetFriendshipStage(dog).Relation;
        dog.MaxRelationLevel = Math.Max(dog.MaxRelationLevel, dog.RelationLevel);
    }

    private TablePetRelation GetFriendshipStage(Pet dog) =>
        Server.Tables.Get<TablePetRelation>()?.Rows.LastOrDefault(row => row.RelationValue <= dog.RelationValue) ?? new TablePetRelation();

    /// <summary>Picks a random action. Each entry holds an action id and its weight.</summary>
    private int PickAction(int[][]? weightedActions)
    {
        if (weightedActions is not { Length: > 0 }) return 0;
        var left = Server.Random.Next(weightedActions.Sum(action => action[1]));
        return weightedActions.First(action => (left -= action[1]) < 0)[0];
    }

    /// <summary>Makes the dog perform an action that everyone in its room can see. Returns how long the action takes.</summary>
    private TimeSpan PerformAction(DogHome home, int action, long playerUid = 0, Vector2? place = null)
    {
        if (Actions[action] is not { } row || home.Room is not { } room) return TimeSpan.Zero;
        home.ActivityNumber++;
        var time = TimeSpan.FromMilliseconds(row.AnimTime) + GetWalkTime(home, row, place);
        home.BusyUntil = Server.Clock.Now + time;
        room.Push(
            "room.pet_house.action_push",
            new SCPetHouseActionPush
            {
                Action = action, BeginTimestamp = Server.Clock.Milliseconds, TriggerUid = playerUid, ParamPosition = place
            });
        if (row.DestinationType == (int)PetHouse.Types.DestinationType.DtResetPosition || action == FetchBallAction)
            home.Info.PetPos = new Vector2();
        else if (row.DestinationType == (int)PetHouse.Types.DestinationType.DtTargetPos && place is not null) home.Info.PetPos = place;
        if (playerUid != 0) ImproveMoodByPlaying(home, playerUid);
        var done = home.Diary.Done.GetValueOrDefault(action);
        if (row.AddRelationDaily == 0 || done >= MaxCountedPerDay) return time;
        home.Diary.Done[action] = done + 1;
        StrengthenFriendship(home, row.AddRelationDaily);
        return time;
    }

    private static TimeSpan GetWalkTime(DogHome home, TablePetActions actionRow, Vector2? destination)
    {
        var (from, to) = (home.Info.PetPos ?? new Vector2(), destination ?? new Vector2());
        var distance = MathF.Sqrt((to.X - from.X) * (to.X - from.X) + (to.Y - from.Y) * (to.Y - from.Y));
        return (PetHouse.Types.DestinationType)actionRow.DestinationType switch
        {
            PetHouse.Types.DestinationType.DtTargetPos =>
                TimeSpan.FromSeconds(
                    distance / (actionRow.ID is EatAction or RunAction or KeepBallAction or FetchBallAction ? RunSpeed : WalkSpeed)),
            _ => TimeSpan.Zero,
        };
    }

    private void UpdateHome(DogHome home)
    {
        if (FindPlayer(home.Owner) is null && FindPlayer(home.Partner) is null)
        {
            // Both owners are offline. Save the dog, and free the memory that its home uses.
            SaveAndPush(home);
            homes.Remove((home.Owner, home.Partner));
            return;
        }
        // Update the dog regularly, so that players in the room see it get hungry.
        if (home is { Dog: not null, Room.HasHumanPlayers: true }
            && Server.Clock.Milliseconds - home.Info.LastUpdate > PushInterval.TotalMilliseconds)
            SaveAndPush(home);
        // End a walk if the player has been away from the park for a minute.
        if (FindPlayer(home.WalkerUid)?.Scene?.Type == Park) home.BusyUntil = Server.Clock.Now;
        else if (home.WalkerUid != 0 && Server.Clock.Now - home.BusyUntil > MaxWalkBreak) EndWalk(home);
        if (home.Dog is not { } dog || home.Room is not { HasHumanPlayers: true } room || home.Info.SubModel != SubModelType.SmtNone)
            return;
        // End a lesson after a few minutes without a command, so that the player's partner can play with the dog.
        if (home.Info.Model == PetModel.PmTraining && room.Players.Count > 1 && Server.Clock.Now - home.BusyUntil > MaxLessonPause)
            EndActivitiesOfPlayer(home, home.Info.ModelUid);
        var rest = TimeSpan.FromSeconds(
            home.Info.Model == PetModel.PmInteractive ? config.InteractiveIdleInterval : config.NormalIdleInterval);
        // During a lesson, the dog waits for commands.
        if (home.Info.Model == PetModel.PmTraining || Server.Clock.Now < home.BusyUntil + rest) return;
        if (home.Info.Model == PetModel.PmInteractive) PerformAction(home, PickAction(GetFriendshipStage(dog).InteractiveIdle));
        else if (dog.FoodValue < EatThreshold && home.Info.FoodBowl > 0) StartMeal(home);
        else if (DoesDogMissOwner(home, room)) PerformAction(home, config.WithoutCPConfusionActionID);
        else PerformIdleAction(home, PickAction(GetFriendshipStage(dog).NormalIdle));
    }

    private void PerformIdleAction(DogHome home, int actionId)
    {
        var needsPosition = Actions[actionId]?.ParamType == (int)PetHouse.Types.ActionParamType.AptRandomPosInHouse;
        // Limit where the dog can go, so that it never hides its bowl from players who want to fill it.
        var place = new Vector2 { X = Server.Random.NextSingle() * 1.6f - 0.8f, Y = Server.Random.NextSingle() * 2 - 0.4f };
        PerformAction(home, actionId, place: needsPosition ? place : null);
    }

    private bool DoesDogMissOwner(DogHome home, Scene room)
    {
        if (home.Partner == 0
            || room.Players.Count > 1
            || Server.Clock.Now - home.LastMissedPartner < TimeSpan.FromSeconds(config.WithoutCPConfusionInterval))
            return false;
        home.LastMissedPartner = Server.Clock.Now;
        return true;
    }

    /// <summary>Returns the place beside the bowl where the dog stands while it eats.</summary>
    private static Vector2 GetEatingPosition(DogHome home)
    {
        var (bowl, from) = (home.Room!.Map.FindObject("DogBowl").Transform.Position, home.Info.PetPos ?? new Vector2());
        var place = bowl - Maths.Normalize(new Vector3(bowl.X - from.X, 0, bowl.Z - from.Y)) * BowlDistance;
        return new Vector2 { X = place.X, Y = place.Z };
    }

    private void StartMeal(DogHome home)
    {
        // Don't start the meal again if a player fills the bowl while the dog is eating.
        if (home.MealNumber == home.ActivityNumber && Server.Clock.Now < home.BusyUntil) return;
        var time = PerformAction(home, EatAction, place: GetEatingPosition(home));
        var turn = home.MealNumber = home.ActivityNumber;
        Server.Clock.RunAfter(time, () =>
        {
            // A dog that was called away from its bowl hasn't eaten anything.
            if (home.ActivityNumber != turn || home.Dog is not { } dog) return;
            UpdateNeeds(home);
            var eaten = Math.Min(Actions[EatAction]!.AddFeed, home.Info.FoodBowl);
            dog.FoodValue = Math.Min(dog.FoodValue + eaten, MaxValue);
            home.Info.FoodBowl -= eaten;
            ImproveMood(home, config.FoodAddFeel);
            StrengthenFriendship(home, config.FoodAddRelation);
            SaveAndPush(home);
        });
    }
}
