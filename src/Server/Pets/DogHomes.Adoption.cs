using DefProto;
using Tables;
using AdoptType = DefProto.PetHouse.Types.AdoptType;

namespace Server;

/// <summary>Choosing a dog: both partners must want the same one, and call it by the same name.</summary>
public sealed partial class DogHomes
{
    private const int Places = 3;
    private const int LongestName = 6;
    private const double FirstFood = 45;
    private const double FirstState = 60;
    private static readonly TimeSpan ThinkTime = TimeSpan.FromSeconds(1.5);
    private static readonly Refusal NoPartner = new("OBE-523", "it takes two to adopt a dog");
    private static readonly Refusal BadName = new("OBE-524", "a name has 1 to 6 Chinese letters");
    private static readonly Refusal RudeName = new("OBE-527", "nobody calls a dog that");
    private static readonly string[] RudeWords = ["傻", "蠢", "操", "妈的", "滚", "死", "屎", "贱"];

    [Route("room.pet_house.adopt", RequiresDisk = true)]
    public Answer<SCPetHouseAdopt> Adopt(Player player, Scene scene, CSPetHouseAdopt request)
    {
        var home = HomeOf(player);
        if (home.Room != scene || home.Dog is not null) return NotNow;
        var refusal = request.Type switch
        {
            AdoptType.AtPreview => Exchange(home, request.Index),
            AdoptType.AtOpenConfirm => Propose(home, player, request.Index),
            AdoptType.AtConfirm => Decide(home, player.Uid, request.Agree),
            AdoptType.AtName => Name(home, player.Uid, request.Name),
            _ => NotNow,
        };
        return refusal is null ? new SCPetHouseAdopt() : refusal;
    }

    private void ShowCandidates(DogHome home)
    {
        while (home.Candidates.Count < Places) home.Candidates.Add(NewDog(home));
        home.Room?.Push("room.pet_house.adopt_push", new SCPetHouseAdoptPush { Type = AdoptType.AtPreview, Pets = { home.Candidates } });
    }

    private Refusal? Exchange(DogHome home, int index)
    {
        if (index is < 0 or >= Places || home.Candidates.Count < Places) return NotNow;
        home.Candidates[index] = NewDog(home);
        ShowCandidates(home);
        return null;
    }

    /// <summary>A dog of a breed that isn't there yet, with looks of its own.</summary>
    private PetAspect NewDog(DogHome home)
    {
        var kinds = Server.Tables.Get<TablePetTemplate>()?.Rows ?? [];
        var others = kinds.FindAll(kind => !home.Candidates.Exists(dog => dog.PetId == kind.DogID));
        var kind = others.Count > 0 ? others[Server.Random.Next(others.Count)] : new TablePetTemplate { DogID = 1 };
        var dog = new PetAspect { Id = Server.Random.NextInt64(1, 1L << 50), PetId = kind.DogID };
        for (var i = 0; i < kind.BlendShapeCount; i++) dog.Blend.Add(Server.Random.Next(101));
        foreach (var marks in new[] { kind.Tattoo1Index, kind.Tattoo2Index, kind.Tattoo3Index }.Take(kind.TattooCount))
            dog.Tattoos.Add(new PetAspect.Types.Tattoo { Id = marks is { Length: > 0 } ? marks[Server.Random.Next(marks.Length)] : 0 });
        return dog;
    }

    private Refusal? Propose(DogHome home, Player player, int index)
    {
        if (home.Room!.Find(home.PartnerOf(player.Uid)) is null) return NoPartner;
        if (index < 0 || index >= home.Candidates.Count) return NotNow;
        home.Adoption = new DogAdoption(home.Candidates[index]);
        home.Room.Push(
            "room.pet_house.adopt_push", new SCPetHouseAdoptPush { Type = AdoptType.AtOpenConfirm, Pets = { home.Adoption.Dog } });
        if (home.Companion is { } companion) Later(home, () => Decide(home, companion.Uid, true));
        return null;
    }

    private Refusal? Decide(DogHome home, long uid, bool agrees)
    {
        if (home.Adoption is not { } adoption) return NotNow;
        if (agrees) adoption.Agreed.Add(uid);
        else home.Adoption = null;
        Find(home.PartnerOf(uid))?.Push(
            "room.pet_house.adopt_push", new SCPetHouseAdoptPush { Type = AdoptType.AtConfirm, Agree = agrees });
        return null;
    }

    private Refusal? Name(DogHome home, long uid, string name)
    {
        if (home.Adoption is not { Agreed.Count: 2 } adoption) return NotNow;
        if (name.Length is 0 or > LongestName || name.Any(letter => letter is < '\u4E00' or > '\u9FBB')) return BadName;
        if (RudeWords.Any(name.Contains)) return RudeName;
        adoption.Names[uid] = name;
        var partner = home.PartnerOf(uid);
        Find(partner)?.Push("room.pet_house.adopt_push", new SCPetHouseAdoptPush { Type = AdoptType.AtName, Name = name });
        if (partner == home.Companion?.Uid) Later(home, () => Name(home, partner, name));
        if (adoption.Names.Count < 2) return null;
        if (adoption.Names.Values.Distinct().Count() == 1) MoveIn(home, adoption.Dog, name);
        // Both begin again.
        adoption.Names.Clear();
        return null;
    }

    /// <summary>Somebody who lives in the park takes a moment to think.</summary>
    private void Later(DogHome home, Func<Refusal?> answer)
    {
        var adoption = home.Adoption;
        Server.Clock.After(ThinkTime, () =>
        {
            if (adoption is not null && home.Adoption == adoption) answer();
        });
    }

    private void MoveIn(DogHome home, PetAspect dog, string name)
    {
        home.Adoption = null;
        home.Candidates.Clear();
        home.Info.Pet = new Pet
        {
            Aspect = dog, Name = name, FoodValue = FirstFood, CleanValue = FirstState, FeelValue = FirstState
        };
        home.Diary.Born = Server.Clock.Hands;
        home.Info.LastUpdate = Server.Clock.Milliseconds;
        home.Info.PetPos = new Vector2();
        SaveAndPush(home);
    }
}
