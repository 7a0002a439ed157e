namespace Client;

/// <summary>The couple's dog.</summary>
public sealed partial class PetDataManager : Singleton<PetDataManager>, IOnClear
{
    /// <summary>The dog is out with the player's partner.</summary>
    public bool PartnerWalksDog => false;

    public string DogName => "狗狗";

    public void Init() { }

    public void OnPetHomeAdoptPush(DefProto.SCPetHouseAdoptPush push) { }

    public void OnPetHomeInfoPush(DefProto.SCPetHouseInfoPush push) { }

    public void OnPetHouseBathePush(DefProto.SCPetHouseBathePush push) { }

    public void OnClear() { }
}
