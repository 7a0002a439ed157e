/*
 * Takes a home without a dog through adoption, step by step. ShowDogsForAdoption fills the list of
 * candidates, ProposeDog stores one of them in home.Adoption, and the owners then record their
 * agreement and their names in that shared object. ProposeName refuses until two owners have
 * agreed, and equal names lead to FinishAdoption, which creates the pet and clears the adoption
 * state. If a resident is the home's companion, its answers go through the same methods after a
 * delay on the server clock.
 */
using DefProto;
using Tables;
using AdoptType = DefProto.PetHouse.Types.AdoptType;

namespace Server;

/// <summary>Handles the adoption of a dog. Both partners must choose the same dog, and give it the same name.</summary>
public sealed partial class DogHomes
{
    private const int CandidateCount = 3;
    private const int MaxNameLength = 6;
    /// <summary>
    /// This is below both EatThreshold (70) and HungryThreshold (50), so a new dog wants to eat
    /// once its bowl has food, and its hunger grows slowly until then.
    /// </summary>
    private const double InitialFood = 45;
    private const double InitialState = 60;
    private static readonly TimeSpan ThinkTime = TimeSpan.FromSeconds(1.5);
    private static readonly Refusal NoPartner = new("OBE-523", "it takes two to adopt a dog");
    private static readonly Refusal BadName = new("OBE-524", "a name has 1 to 6 Chinese letters");
    private static readonly Refusal RudeName = new("OBE-527", "nobody calls a dog that");
    private static readonly string[] RudeWords = ["傻", "蠢", "操", "妈的", "滚", "死", "屎", "贱"];

    [Route("room.pet_house.adopt", RequiresDisk = true)]
    public Answer<SCPetHouseAdopt> HandleAdoptionStep(Player player, Scene scene, CSPetHouseAdopt request)
    {
        var home = GetHome(player);
        // The player must be in the home's current scene, which lets ProposeDog use home.Room
        // without a null check.
        if (home.Room != scene || home.Dog is not null) return NotNow;
        var refusal = request.Type switch
        {
            AdoptType.AtPreview => ReplaceDogForAdoption(home, request.Index),
            AdoptType.AtOpenConfirm => ProposeDog(home, player, request.Index),
            AdoptType.AtConfirm => AnswerProposal(home, player.Uid, request.Agree),
            AdoptType.AtName => ProposeName(home, player.Uid, request.Name),
            _ => NotNow,
        };
        return refusal is null ? new SCPetHouseAdopt() : refusal;
    }

    private void ShowDogsForAdoption(DogHome home)
    {
        while (home.Candidates.Count < CandidateCount) home.Candidates.Add(CreateRandomDog(home));
        home.Room?.Push("room.pet_house.adopt_push", new SCPetHouseAdoptPush { Type = AdoptType.AtPreview, Pets = { home.Candidates } });
    }

    private Refusal? ReplaceDogForAdoption(DogHome home, int candidateIndex)
    {
        if (candidateIndex is < 0 or >= CandidateCount || home.Candidates.Count < CandidateCount) return NotNow;
        // The old dog is still in the list while the new one is drawn, so its breed is avoided
        // too. With breeds 1 to 4 in the table and 1, 2 and 3 on offer, replacing any of them
        // gives breed 4.
        home.Candidates[candidateIndex] = CreateRandomDog(home);
        ShowDogsForAdoption(home);
        return null;
    }

    /// <summary>Creates a dog with a random look, if possible of a breed that isn't on offer yet.</summary>
    private PetAspect CreateRandomDog(DogHome home)
    {
        var kinds = Server.Tables.Get<TablePetTemplate>()?.Rows ?? [];
        var others = kinds.FindAll(kind => !home.Candidates.Exists(dog => dog.PetId == kind.DogID));
        // If all breeds are on offer or the table is missing, the dog gets DogID 1, which may
        // repeat a breed.
        var kind = others.Count > 0 ? others[Server.Random.Next(others.Count)] : new TablePetTemplate { DogID = 1 };
        var dog = new PetAspect { Id = Server.Random.NextInt64(1, 1L << 50), PetId = kind.DogID };
        for (var i = 0; i < kind.BlendShapeCount; i++) dog.Blend.Add(Server.Random.Next(101));
        foreach (var marks in new[] { kind.Tattoo1Index, kind.Tattoo2Index, kind.Tattoo3Index }.Take(kind.TattooCount))
            dog.Tattoos.Add(new PetAspect.Types.Tattoo { Id = marks is { Length: > 0 } ? marks[Server.Random.Next(marks.Length)] : 0 });
        return dog;
    }

    private Refusal? ProposeDog(DogHome home, Player player, int candidateIndex)
    {
        if (home.Room!.Find(home.GetOtherOwnerUid(player.Uid)) is null) return NoPartner;
        if (candidateIndex < 0 || candidateIndex >= home.Candidates.Count) return NotNow;
        // A new proposal replaces the running one, so earlier agreement and names are lost. The
        // proposer hasn't agreed yet either, and must still confirm.
        home.Adoption = new DogAdoption(home.Candidates[candidateIndex]);
        home.Room.Push(
            "room.pet_house.adopt_push", new SCPetHouseAdoptPush { Type = AdoptType.AtOpenConfirm, Pets = { home.Adoption.Dog } });
        if (home.Companion is { } companion) LetResidentAnswerLater(home, () => AnswerProposal(home, companion.Uid, true));
        return null;
    }

    private Refusal? AnswerProposal(DogHome home, long ownerUid, bool agrees)
    {
        if (home.Adoption is not { } adoption) return NotNow;
        // A refusal drops the whole adoption, so a later answer or name gets NotNow until a dog is
        // proposed again.
        if (agrees) adoption.AgreedUids.Add(ownerUid);
        else home.Adoption = null;
        FindPlayer(home.GetOtherOwnerUid(ownerUid))?.Push(
            "room.pet_house.adopt_push", new SCPetHouseAdoptPush { Type = AdoptType.AtConfirm, Agree = agrees });
        return null;
    }

    private Refusal? ProposeName(DogHome home, long ownerUid, string name)
    {
        if (home.Adoption is not { AgreedUids.Count: 2 } adoption) return NotNow;
        if (name.Length is 0 or > MaxNameLength || name.Any(letter => letter is < '\u4E00' or > '\u9FBB')) return BadName;
        if (RudeWords.Any(name.Contains)) return RudeName;
        adoption.NamesByUid[ownerUid] = name;
        var partner = home.GetOtherOwnerUid(ownerUid);
        FindPlayer(partner)?.Push("room.pet_house.adopt_push", new SCPetHouseAdoptPush { Type = AdoptType.AtName, Name = name });
        // The resident repeats the player's name, so that the two match. Its own call doesn't
        // schedule another answer, because the other owner is then the player.
        if (partner == home.Companion?.Uid) LetResidentAnswerLater(home, () => ProposeName(home, partner, name));
        if (adoption.NamesByUid.Count < 2) return null;
        if (adoption.NamesByUid.Values.Distinct().Count() == 1) FinishAdoption(home, adoption.Dog, name);
        // If the two names differ, both partners have to enter a name again.
        adoption.NamesByUid.Clear();
        return null;
    }

    /// <summary>Lets a resident answer after a moment of thought, unless the adoption has been cancelled by then.</summary>
    private void LetResidentAnswerLater(DogHome home, Func<Refusal?> answer)
    {
        var adoption = home.Adoption;
        Server.Clock.RunAfter(ThinkTime, () =>
        {
            // A proposal made during the wait replaces home.Adoption, so the answer meant for the
            // older one is dropped.
            if (adoption is not null && home.Adoption == adoption) answer();
        });
    }

    private void FinishAdoption(DogHome home, PetAspect dog, string name)
    {
        home.Adoption = null;
        home.Candidates.Clear();
        home.Info.Pet = new Pet
        {
            Aspect = dog, Name = name, FoodValue = InitialFood, CleanValue = InitialState, FeelValue = InitialState
        };
        // Set this before the first UpdateNeeds. GetAge would otherwise take the birth from
        // BornTimestamp, which is still 0 here, and the dog would be decades old.
        home.Diary.Born = Server.Clock.CurrentReadings;
        home.Info.LastUpdate = Server.Clock.Milliseconds;
        home.Info.PetPos = new Vector2();
        SaveAndPush(home);
    }
}
