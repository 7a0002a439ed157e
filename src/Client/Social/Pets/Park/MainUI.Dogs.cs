namespace Client;

/// <summary>The parts of the main screen that show how the player's dog is.</summary>
public sealed partial class MainUI
{
    public UIMainCpPet uIMainCpPet;

    public void AddPetPlayerTip(ParkPetTip tip) => tip.SetParent(playerTipLayer);

    public void ForceUpdateCpPetUI() => uIMainCpPet.PetDogInfoUpdate();
}
