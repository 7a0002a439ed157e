/*
 * Shows the confirmation window with the partner's consent already given: the push with the dog
 * comes before the window opens, the consent after it.
 */
using DefProto;

namespace Gallery;

public sealed class UIConfirmDogSample : DogSample
{
    public void ShowWithPartnerAnswer()
    {
        Begin();
        PetDataManager.Instance.OnPetHomeAdoptPush(
            new SCPetHouseAdoptPush { Type = PetHouse.Types.AdoptType.AtOpenConfirm, Pets = { House.Pet.Aspect } });
        UIManager.Instance.OpenPopWindow(UIDef.UICPConfirmDog);
        PetDataManager.Instance.OnPetHomeAdoptPush(new SCPetHouseAdoptPush { Type = PetHouse.Types.AdoptType.AtConfirm, Agree = true });
    }
}
