using DefProto;

namespace Server;

/// <summary>The home of a couple's dog, or of the dog that somebody alone dreams of.</summary>
internal sealed class DogHome(long owner, long partner, SCPetHouseInfoPush info, DogDiary diary)
{
    /// <summary>The owner under whom the home is kept, and the other; 0 for none.</summary>
    public long Owner => owner;

    public long Partner => partner;

    /// <summary>All that both owners are told.</summary>
    public SCPetHouseInfoPush Info => info;

    public DogDiary Diary => diary;

    public Pet? Dog => info.Pet;

    /// <summary>The room, while anybody is or was there lately.</summary>
    public Scene? Room { get; set; }

    /// <summary>Stands in for a partner who lives in the park.</summary>
    public Resident? Companion { get; set; }

    public List<PetAspect> Candidates { get; } = [];

    public DogAdoption? Adoption { get; set; }

    public SCPetHouseBathePush Bath { get; set; } = new();

    /// <summary>The dog does something until then.</summary>
    public DateTimeOffset BusyUntil { get; set; }

    /// <summary>Counts what has begun since, so that what was to end it later can tell.</summary>
    public int Turn { get; set; }

    /// <summary>The turn in which the dog ate last.</summary>
    public int Meal { get; set; }

    public DateTimeOffset MissedPartner { get; set; }

    public PlayerTransform? Walk { get; set; }

    /// <summary>Who is out with the dog.</summary>
    public long Walker => info.SubModel == PetHouse.Types.SubModelType.SmtWalkies ? info.SubModelUid : 0;

    public long PartnerOf(long uid) => uid == owner ? partner : owner;
}
