using DefProto;
using Tables;

namespace Server;

/// <summary>Some who live in the park have a dog, which trots along behind them.</summary>
public sealed class ResidentDogs : Feature
{
    /// <summary>One in so many has a dog.</summary>
    private const int Share = 5;

    private const float Behind = 0.9f;
    private const float Speed = 3.2f;
    private const float Near = 0.15f;
    private const long FirstId = 1L << 51;
    private const int Bark = 1001;
    private const int WaysToBark = 6;
    private static readonly TimeSpan StepTime = TimeSpan.FromMilliseconds(200);
    private static readonly TimeSpan Age = TimeSpan.FromDays(75);

    private readonly Dictionary<Resident, PlayerTransform> dogs = [];
    private int ways;

    public ResidentDogs(ParkServer server) : base(server) => server.Clock.Every(StepTime, () => dogs, dog => TrotAlong(dog.Key, dog.Value));

    public override void OnJoined(Scene scene, Player player)
    {
        if (player is Resident { IsPosted: false } resident && scene is { Type: "park", IsPublic: true } && resident.Uid % Share == 0)
            dogs[resident] = new PlayerTransform(player.Transform);
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        if (player is Resident resident) dogs.Remove(resident);
    }

    public override void Describe(Player player, DefProto.Player record)
    {
        if (player is not Resident resident || !dogs.TryGetValue(resident, out var place)) return;
        record.PetAspect = new PetAspect { Id = FirstId + resident.Uid, PetId = BreedOf(resident) };
        record.PetTransform = place;
    }

    /// <summary>The card of a resident's dog, or none.</summary>
    internal SCPetInfo? Describe(Player owner) => owner is not Resident resident || !dogs.ContainsKey(resident) ? null : new SCPetInfo
    {
        PlayerId = owner.Uid,
        OwnerName = { owner.Name, FriendOf(resident) },
        PetId = BreedOf(resident),
        BornTimestamp = (Server.Clock.Now - Age).ToUnixTimeMilliseconds(),
        RelationLevel = 7,
        MaxRelationLevel = 7,
    };

    /// <summary>A dog has two owners: the other one lives next door. Whoever marries a resident chooses a dog with them at home.</summary>
    private string FriendOf(Resident resident) => Server.Get<Residents>().Find(resident.Uid + 1)?.Name ?? "";

    private int BreedOf(Resident resident)
    {
        var breeds = Server.Tables.Get<TablePetShow>()?.Rows.Count ?? 1;
        return 1 + (int)((resident.Uid - Residents.FirstUid + Share) / Share % breeds);
    }

    private void TrotAlong(Resident resident, PlayerTransform place)
    {
        if (resident.Scene is not { HasHumanPlayers: true } scene) return;
        var (sin, cos) = MathF.SinCos(resident.Transform.Rotation * Angle.ToRadians);
        var goal = resident.Position - new Vector3(sin, 0, cos) * Behind;
        Vector3 at = place.Position;
        // Whose owner rides or plays waits where it is, and is told to stand: else it would be seen running on for ever.
        var way = resident.IsOccupied ? default : goal - at;
        var isThere = way.Length() < Near;
        if (isThere && place.Speed == 0) return;
        var step = MathF.Min(way.Length(), Speed * (float)StepTime.TotalSeconds);
        var next = isThere ? at : at + Vector3.Normalize(way) * step;
        place.Position = next;
        place.Speed = isThere ? 0 : step / (float)StepTime.TotalSeconds;
        if (!isThere) place.Rotation = Angle.YawOf(way);
        // Now and then the end of a way is worth a word.
        Tell(scene, resident, place, isThere && ++ways % WaysToBark == 0 ? Bark : -1);
    }

    private static void Tell(Scene scene, Resident resident, PlayerTransform place, int action) =>
        scene.Push("room.pet.update", new SCPetUpdate { PlayerId = resident.Uid, Transform = place, ActionId = action, TargetId = -1 });
}
