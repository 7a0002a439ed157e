using DefProto;

namespace Server;

/// <summary>The home of a couple's dog. Players without a partner can only look at dogs there.</summary>
internal sealed class DogHome(long owner, long partner, SCPetHouseInfoPush info, DogDiary diary)
{
    /// <summary>Uid of the owner whose account stores the home. <see cref="Partner"/> is the other owner, or 0 if there is none.</summary>
    public long Owner => owner;

    public long Partner => partner;

    /// <summary>The state of the home and the dog, as it is sent to both owners.</summary>
    public SCPetHouseInfoPush Info => info;

    public DogDiary Diary => diary;

    public Pet? Dog => info.Pet;

    /// <summary>The scene in which the dog lives, or null if no player has been there lately.</summary>
    public Scene? Room { get; set; }

    /// <summary>The resident who is keeping their partner company in the dog's home, or null.</summary>
    public Resident? Companion { get; set; }

    public List<PetAspect> Candidates { get; } = [];

    public DogAdoption? Adoption { get; set; }

    public SCPetHouseBathePush Bath { get; set; } = new();

    /// <summary>When the dog finishes its current action.</summary>
    public DateTimeOffset BusyUntil { get; set; }

    /// <summary>
    /// Increases each time the dog starts an activity. The timer that ends an activity does nothing if this number has changed.
    /// </summary>
    public int ActivityNumber { get; set; }

    /// <summary>
    /// The <see cref="ActivityNumber"/> of the dog's last meal. While the two numbers are equal, the dog may still be eating.
    /// </summary>
    public int MealNumber { get; set; }

    public DateTimeOffset LastMissedPartner { get; set; }

    public PlayerTransform? WalkTransform { get; set; }

    /// <summary>Uid of the player who is walking the dog in the park, or 0.</summary>
    public long WalkerUid => info.SubModel == PetHouse.Types.SubModelType.SmtWalkies ? info.SubModelUid : 0;

    public long GetOtherOwnerUid(long ownerUid) => ownerUid == owner ? partner : owner;
}
