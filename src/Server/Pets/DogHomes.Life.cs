using DefProto;
using Tables;
using Maths = Engine.Maths;
using PetModel = DefProto.PetHouse.Types.PetModel;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Server;

/// <summary>What dogs do by themselves, and when they are told to.</summary>
public sealed partial class DogHomes
{
    private const double Hungry = 70;
    private const int CountsADay = 10;
    private const float WalkSpeed = 0.5f;
    private const float RunSpeed = 2;
    private const float FromBowl = 0.5f;
    private const int Eat = 70001;
    private const int Run = 10002;
    private const int BallHalf = 50002;
    private const int BallBack = 50003;
    private static readonly TimeSpan LongestErrand = TimeSpan.FromMinutes(1);

    private TableOf Actions => new(Server);

    private readonly record struct TableOf(ParkServer Server)
    {
        public TablePetActions? this[int id] => Server.Tables.Get<TablePetActions>()?.Find(id);
    }

    private void Befriend(DogHome home, double points)
    {
        var dog = home.Dog!;
        dog.RelationValue += points;
        dog.RelationLevel = Stage(dog).Relation;
        dog.MaxRelationLevel = Math.Max(dog.MaxRelationLevel, dog.RelationLevel);
    }

    private TablePetRelation Stage(Pet dog) =>
        Server.Tables.Get<TablePetRelation>()?.Rows.LastOrDefault(row => row.RelationValue <= dog.RelationValue) ?? new TablePetRelation();

    /// <summary>One of some actions, each as likely as its weight.</summary>
    private int Choose(int[][]? actions)
    {
        if (actions is not { Length: > 0 }) return 0;
        var left = Server.Random.Next(actions.Sum(action => action[1]));
        return actions.First(action => (left -= action[1]) < 0)[0];
    }

    /// <summary>Has the dog do something, before everybody's eyes.</summary>
    /// <returns>How long it takes.</returns>
    private TimeSpan Do(DogHome home, int action, long uid = 0, Vector2? place = null)
    {
        if (Actions[action] is not { } row || home.Room is not { } room) return TimeSpan.Zero;
        home.Turn++;
        var time = TimeSpan.FromMilliseconds(row.AnimTime) + Way(home, row, place);
        home.BusyUntil = Server.Clock.Now + time;
        room.Push(
            "room.pet_house.action_push",
            new SCPetHouseActionPush
            {
                Action = action, BeginTimestamp = Server.Clock.Milliseconds, TriggerUid = uid, ParamPosition = place
            });
        if (row.DestinationType == (int)PetHouse.Types.DestinationType.DtResetPosition || action == BallBack)
            home.Info.PetPos = new Vector2();
        else if (row.DestinationType == (int)PetHouse.Types.DestinationType.DtTargetPos && place is not null) home.Info.PetPos = place;
        if (uid != 0) Play(home, uid);
        var done = home.Diary.Done.GetValueOrDefault(action);
        if (row.AddRelationDaily == 0 || done >= CountsADay) return time;
        home.Diary.Done[action] = done + 1;
        Befriend(home, row.AddRelationDaily);
        return time;
    }

    private static TimeSpan Way(DogHome home, TablePetActions row, Vector2? place)
    {
        var (from, to) = (home.Info.PetPos ?? new Vector2(), place ?? new Vector2());
        var way = MathF.Sqrt((to.X - from.X) * (to.X - from.X) + (to.Y - from.Y) * (to.Y - from.Y));
        return (PetHouse.Types.DestinationType)row.DestinationType switch
        {
            PetHouse.Types.DestinationType.DtTargetPos =>
                TimeSpan.FromSeconds(way / (row.ID is Eat or Run or BallHalf or BallBack ? RunSpeed : WalkSpeed)),
            _ => TimeSpan.Zero,
        };
    }

    private void Live(DogHome home)
    {
        if (Find(home.Owner) is null && Find(home.Partner) is null)
        {
            // The dog waits in the accounts for whoever comes back first.
            SaveAndPush(home);
            homes.Remove((home.Owner, home.Partner));
            return;
        }
        // Whoever stays for long sees how the dog gets hungry.
        if (home is { Dog: not null, Room.HasHumanPlayers: true }
            && Server.Clock.Milliseconds - home.Info.LastUpdate > NewsTime.TotalMilliseconds)
            SaveAndPush(home);
        // Who does something else than walk it has brought the dog home, unless they are soon back.
        if (Find(home.Walker)?.Scene?.Type == Park) home.BusyUntil = Server.Clock.Now;
        else if (home.Walker != 0 && Server.Clock.Now - home.BusyUntil > LongestErrand) EndWalk(home);
        if (home.Dog is not { } dog || home.Room is not { HasHumanPlayers: true } room || home.Info.SubModel != SubModelType.SmtNone)
            return;
        // Who gives a lesson and says no more, before a partner who can only watch, has had enough.
        if (home.Info.Model == PetModel.PmTraining && room.Players.Count > 1 && Server.Clock.Now - home.BusyUntil > Patience)
            LetGo(home, home.Info.ModelUid);
        var rest = TimeSpan.FromSeconds(
            home.Info.Model == PetModel.PmInteractive ? config.InteractiveIdleInterval : config.NormalIdleInterval);
        // In training the dog waits for what it is told.
        if (home.Info.Model == PetModel.PmTraining || Server.Clock.Now < home.BusyUntil + rest) return;
        if (home.Info.Model == PetModel.PmInteractive) Do(home, Choose(Stage(dog).InteractiveIdle));
        else if (dog.FoodValue < Hungry && home.Info.FoodBowl > 0) EatNow(home);
        else if (IsPartnerMissed(home, room)) Do(home, config.WithoutCPConfusionActionID);
        else Idle(home, Choose(Stage(dog).NormalIdle));
    }

    private void Idle(DogHome home, int action)
    {
        var goes = Actions[action]?.ParamType == (int)PetHouse.Types.ActionParamType.AptRandomPosInHouse;
        // Farther to the right, or nearer, it would hide its bowl from who wants to fill it.
        var place = new Vector2 { X = Server.Random.NextSingle() * 1.6f - 0.8f, Y = Server.Random.NextSingle() * 2 - 0.4f };
        Do(home, action, place: goes ? place : null);
    }

    private bool IsPartnerMissed(DogHome home, Scene room)
    {
        if (home.Partner == 0
            || room.Players.Count > 1
            || Server.Clock.Now - home.MissedPartner < TimeSpan.FromSeconds(config.WithoutCPConfusionInterval))
            return false;
        home.MissedPartner = Server.Clock.Now;
        return true;
    }

    /// <summary>Where the dog stands to eat, on the side from which it comes. Who comes home meanwhile finds it there.</summary>
    private static Vector2 PlaceAtBowl(DogHome home)
    {
        var (bowl, from) = (home.Room!.Map.Find("DogBowl").Transform.Position, home.Info.PetPos ?? new Vector2());
        var place = bowl - Maths.Normalize(new Vector3(bowl.X - from.X, 0, bowl.Z - from.Y)) * FromBowl;
        return new Vector2 { X = place.X, Y = place.Z };
    }

    private void EatNow(DogHome home)
    {
        // Whoever fills the bowl again meanwhile doesn't keep the dog from its meal.
        if (home.Meal == home.Turn && Server.Clock.Now < home.BusyUntil) return;
        var time = Do(home, Eat, place: PlaceAtBowl(home));
        var turn = home.Meal = home.Turn;
        Server.Clock.After(time, () =>
        {
            // Called away from the bowl, the dog is as hungry as before.
            if (home.Turn != turn || home.Dog is not { } dog) return;
            Grow(home);
            var eaten = Math.Min(Actions[Eat]!.AddFeed, home.Info.FoodBowl);
            dog.FoodValue = Math.Min(dog.FoodValue + eaten, Most);
            home.Info.FoodBowl -= eaten;
            Cheer(home, config.FoodAddFeel);
            Befriend(home, config.FoodAddRelation);
            SaveAndPush(home);
        });
    }
}
