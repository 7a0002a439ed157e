namespace Client;

/// <summary>The dog's part of the screen.</summary>
public sealed partial class MainUI
{
    public UIMainCpPet uIMainCpPet;

    public void AddPetPlayerTip(ParkPetTip tip) => tip.SetParent(playerTipLayer);

    public void ForceUpdateCpPetUI() => uIMainCpPet.PetDogInfoUpdate();
}
