using DefProto;
using Tables;

namespace Server;

/// <summary>Gives some residents a dog that follows them through the park.</summary>
public sealed class ResidentDogs : Feature
{
    private const int ResidentsPerDog = 5;

    private const float FollowDistance = 0.9f;
    private const float Speed = 3.2f;
    private const float ArrivalDistance = 0.15f;
    private const long FirstId = 1L << 51;
    private const int BarkAction = 1001;
    private const int StopsPerBark = 6;
    private static readonly TimeSpan StepTime = TimeSpan.FromMilliseconds(200);
    private static readonly TimeSpan DogAge = TimeSpan.FromDays(75);

    private readonly Dictionary<Resident, PlayerTransform> dogs = [];
    private int stopCount;

    public ResidentDogs(ParkServer server) : base(server) =>
        server.Clock.RunEvery(StepTime, () => dogs, dog => MoveDogToOwner(dog.Key, dog.Value));

    public override void OnJoined(Scene scene, Player player)
    {
        if (player is Resident { IsPosted: false } resident && scene is { Type: "park", IsPublic: true }
            && resident.Uid % ResidentsPerDog == 0)
            dogs[resident] = new PlayerTransform(player.Transform);
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        if (player is Resident resident) dogs.Remove(resident);
    }

    public override void AddDetails(Player player, DefProto.Player record)
    {
        if (player is not Resident resident || !dogs.TryGetValue(resident, out var place)) return;
        record.PetAspect = new PetAspect { Id = FirstId + resident.Uid, PetId = GetDogBreed(resident) };
        record.PetTransform = place;
    }

    /// <summary>Returns the details that players see about a resident's dog, or null if the resident has none.</summary>
    internal SCPetInfo? GetDogInfo(Player owner) => owner is not Resident resident || !dogs.ContainsKey(resident) ? null : new SCPetInfo
    {
        PlayerId = owner.Uid,
        OwnerName = { owner.Name, GetSecondOwnerName(resident) },
        PetId = GetDogBreed(resident),
        BornTimestamp = (Server.Clock.Now - DogAge).ToUnixTimeMilliseconds(),
        RelationLevel = 7,
        MaxRelationLevel = 7,
    };

    /// <summary>Returns the name of the dog's second owner, who is the resident with the next uid.</summary>
    private string GetSecondOwnerName(Resident resident) => Server.Get<Residents>().Find(resident.Uid + 1)?.Name ?? "";

    private int GetDogBreed(Resident resident)
    {
        var breeds = Server.Tables.Get<TablePetShow>()?.Rows.Count ?? 1;
        return 1 + (int)((resident.Uid - Residents.FirstUid + ResidentsPerDog) / ResidentsPerDog % breeds);
    }

    private void MoveDogToOwner(Resident resident, PlayerTransform dogTransform)
    {
        if (resident.Scene is not { HasHumanPlayers: true } scene) return;
        var (sin, cos) = MathF.SinCos(resident.Transform.Rotation * Angle.ToRadians);
        var goal = resident.Position - new Vector3(sin, 0, cos) * FollowDistance;
        Vector3 at = dogTransform.Position;
        // Stop the dog while its owner is busy, for example on a ride. Otherwise, clients would show it running on.
        var toGoal = resident.IsOccupied ? default : goal - at;
        var isThere = toGoal.Length() < ArrivalDistance;
        if (isThere && dogTransform.Speed == 0) return;
        var step = MathF.Min(toGoal.Length(), Speed * (float)StepTime.TotalSeconds);
        var next = isThere ? at : at + Vector3.Normalize(toGoal) * step;
        dogTransform.Position = next;
        dogTransform.Speed = isThere ? 0 : step / (float)StepTime.TotalSeconds;
        if (!isThere) dogTransform.Rotation = Angle.GetYaw(toGoal);
        // When a dog stops walking, let it bark only now and then.
        PushDog(scene, resident, dogTransform, isThere && ++stopCount % StopsPerBark == 0 ? BarkAction : -1);
    }

    private static void PushDog(Scene scene, Resident resident, PlayerTransform dogTransform, int action) =>
        scene.Push("room.pet.update",
            new SCPetUpdate { PlayerId = resident.Uid, Transform = dogTransform, ActionId = action, TargetId = -1 });
}
